#pragma once

#include <memory>

namespace GAME {

// One class of a table of attributes: its family, bound to its row. The table has a `GetRow` for its own numbers.
template <class Family, auto kClass>
class AttributeOfClass final : public Family {
public:
    AttributeOfClass() : Family(GetRow(kClass)) {}
};

// How the rows of a table make an attribute of their class.
template <class Attribute, class Class>
std::unique_ptr<Attribute> CreateAttribute() {
    return std::make_unique<Class>();
}

}  // namespace GAME
