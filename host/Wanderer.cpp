/*
 * Lets an actor walk to and fro by an offset from its record. SetOut looks for a path and hands it
 * to the navigation manager; when the walk is over, CrowdAgentPathEnded turns the offset round and
 * calls SetOut again. If no path is found, or the goal isn't reached, the failure is logged and
 * the actor stays where it is.
 */
#include "host/Wanderer.h"

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/navigation/NavManager.h"
#include "engine/world/World.h"

namespace GAME {

REGISTER_CLASS(Wanderer, Actor)

void Wanderer::Load(const LoadTable& record) {
    Actor::Load(record);
    m_way = {record.GetFloat("walkOffset", 0, 0), 0, record.GetFloat("walkOffset", 1, 0)};
    m_speed = record.GetFloat("walkSpeed", 1);
    m_walkAnimation = record.LoadAnimation("walkAnimation");
}

void Wanderer::InitialUpdate() {
    Actor::InitialUpdate();
    // Comes before SetOut, which asks the manager to move this object.
    NavManager::Get()->AddObject(this);
    SetOut();
}

void Wanderer::OnDestroy() {
    NavManager::Get()->RemoveObject(this);
    Actor::OnDestroy();
}

void Wanderer::SetOut() {
    m_start = GetCoords();
    m_startTime = gEngine->GetGameTime();
    WorldVec3 goal = m_start;
    goal.Translate(m_way);

    Path path;
    if (!NavManager::Get()->FindPath({.from = m_start, .to = goal}, path)) {
        gEngine->Log(kLogInvalid, "%s finds no way.", GetShownName().c_str());
        return;
    }
    m_length = path.length;
    PlayAnimation(0, m_walkAnimation, true, 1, 200);
    NavManager::Get()->MoveObject(this, path, m_speed);
}

void Wanderer::CrowdAgentPathEnded(bool reached) {
    StopAnimation(0);
    if (!reached) {
        gEngine->Log(kLogInvalid, "%s can't go on.", GetShownName().c_str());
        return;
    }
    gEngine->Log(kLogInfo, "%s walked %.1f m in %.1f s to get %.1f m away, into the %s.", GetShownName().c_str(),
                 m_length, (gEngine->GetGameTime() - m_startTime) * 0.001, World::GetDistance(m_start, GetCoords()),
                 GetRegion()->GetName().c_str());
    // After a walk by (10, 0, 4) the next goes by (-10, 0, -4), counted from where the actor now
    // stands.
    m_way = m_way * -1;
    SetOut();
}

std::string Wanderer::GetShownName() const { return ToUtf8(GetGameDescription(true, false)); }

}  // namespace GAME
