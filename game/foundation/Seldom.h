#pragma once

#include <memory>

namespace GAME {

// A member that most objects never set: it costs only a pointer until it is first edited.
template <class T>
class Seldom {
public:
    Seldom() = default;
    Seldom(const Seldom& other) { *this = other; }
    Seldom& operator=(const Seldom& other) {
        m_value = other.m_value ? std::make_unique<T>(*other.m_value) : nullptr;
        return *this;
    }

    bool IsSet() const { return m_value != nullptr; }
    const T& Get() const {  // a default T until it is set
        static const T s_default;
        return m_value ? *m_value : s_default;
    }
    T& Edit() {
        if (!m_value) m_value = std::make_unique<T>();
        return *m_value;
    }
    void Reset() { m_value.reset(); }

private:
    std::unique_ptr<T> m_value;
};

}  // namespace GAME
