#pragma once

#include <memory>
#include <mutex>

namespace GAME {

// A recursive lock: the thread that holds it may enter again.
class CriticalSection {
public:
    void Enter() { m_mutex.lock(); }
    void Leave() { m_mutex.unlock(); }

private:
    std::recursive_mutex m_mutex;
};

// Holds a critical section for a scope.
class CriticalSectionLock {
public:
    explicit CriticalSectionLock(CriticalSection& section) : m_section(section) { m_section.Enter(); }
    ~CriticalSectionLock() { m_section.Leave(); }
    CriticalSectionLock(const CriticalSectionLock&) = delete;
    CriticalSectionLock& operator=(const CriticalSectionLock&) = delete;

private:
    CriticalSection& m_section;
};

// One object of a class, made on first use. After Destroy a later Get makes a new one.
template <class T>
class Singleton {
public:
    static T* Get() {
        CriticalSectionLock lock(s_criticalSection);
        if (!s_instance) s_instance = std::make_unique<T>();
        return s_instance.get();
    }
    static bool HasInstantiated() {
        CriticalSectionLock lock(s_criticalSection);
        return s_instance != nullptr;
    }
    static void Destroy() {
        CriticalSectionLock lock(s_criticalSection);
        s_instance.reset();
    }

private:
    inline static CriticalSection s_criticalSection;
    inline static std::unique_ptr<T> s_instance;
};

}  // namespace GAME
