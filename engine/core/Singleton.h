#pragma once

#include <memory>

#include "engine/core/Lock.h"

namespace GAME {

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
