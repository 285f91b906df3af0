#pragma once

#include <memory>

namespace GAME {

// The concrete class for one row of an attribute table: its family, bound to that row. The table provides a `GetRow`
// overload for its class enum.
template <class Family, auto kClass>
class AttributeOfClass final : public Family {
public:
    AttributeOfClass() : Family(GetRow(kClass)) {}
};

// The factory function that the rows of an attribute table point to.
template <class Attribute, class Class>
std::unique_ptr<Attribute> CreateAttribute() {
    return std::make_unique<Class>();
}

}  // namespace GAME
