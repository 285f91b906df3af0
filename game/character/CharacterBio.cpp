#include "game/character/CharacterBio.h"

namespace GAME {

struct CharacterBio::Attributes {};

CharacterBio::CharacterBio() : m_attributes(std::make_unique<Attributes>()) {}
CharacterBio::~CharacterBio() = default;

void CharacterBio::Load(const LoadTable&) {}
void CharacterBio::InitialUpdate(Character&) {}
void CharacterBio::Update(Character&, int) {}
void CharacterBio::LevelHasChanged(unsigned) {}
void CharacterBio::BalanceHasChanged() {}
void CharacterBio::ClearRestorationHold(Character&) {}
float CharacterBio::GetCurrentLife() const { return 0; }
float CharacterBio::GetCurrentMana() const { return 0; }
float CharacterBio::GetCurrentConstitution() const { return 0; }
float CharacterBio::GetLifeLimit() const { return 0; }
float CharacterBio::GetManaLimit() const { return 0; }
float CharacterBio::GetManaReserve() const { return 0; }
void CharacterBio::SetCurrentLife(float) {}
void CharacterBio::SetCurrentMana(float) {}
void CharacterBio::SetChanged(bool) {}
void CharacterBio::SubtractLife(float) {}
void CharacterBio::SubtractMana(float) {}
void CharacterBio::AddLife(float, PlayStatsLifeType) {}
void CharacterBio::AddMana(float) {}
void CharacterBio::AddConstitution(float) {}
void CharacterBio::AddLifeSlow(float, PlayStatsLifeType) {}
void CharacterBio::AddManaSlow(float) {}
void CharacterBio::SetAttribute(CharAttributeType, float) {}
void CharacterBio::IncrementBaseAttribute(CharAttributeType, float) {}
void CharacterBio::ReloadBaseAttrAcc() {}
void CharacterBio::GetBaseCharAttributes(CharAttributeAccumulator&) const {}
float CharacterBio::GetOriginalCharAttribute(CharAttributeType) const { return 0; }
void CharacterBio::GetDefenseAttributes(CombatAttributeAccumulator&) const {}
void CharacterBio::GetCurrentBioStats(CharacterBioReplicaInfo&) const {}
void CharacterBio::RestoreCurrentBioStats(const CharacterBioReplicaInfo&, bool) {}
void CharacterBio::WriteProperties(CheckedWriter&) const {}
void CharacterBio::ReadProperties(CheckedReader&) {}
bool CharacterBio::ResolveEquationVariable(const char*, float&) const { return false; }

}  // namespace GAME
