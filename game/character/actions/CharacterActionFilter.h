#pragma once

namespace GAME {

class CharacterAction;

// Decides which objects of a kind pass.
template <class T>
class FilterFunction {
public:
    virtual ~FilterFunction() = default;
    virtual bool operator()(const T*) = 0;
};

// Which actions a character may take, for a host that restricts them. These default filters allow everything.
class FilterCharacterAction : public FilterFunction<CharacterAction> {
public:
    bool operator()(const CharacterAction*) override { return true; }
};
class FilterMountAction final : public FilterCharacterAction {};
class FilterMountedCharacterAction final : public FilterCharacterAction {};

}  // namespace GAME
