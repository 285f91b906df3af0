#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/Random.h"
#include "engine/world/Actor.h"

namespace GAME {

class SetPiecePart;

// An invisible marker in a level where a small scene may appear: objects and creatures picked from a pool and arranged
// around it. It picks and creates them as it loads, places them when the ground is loaded, and adds them to the world a
// frame later.
class SetPiece : public Actor {
    GAME_CLASS(SetPiece)
public:
    enum class Scheme : int { Standard = 0, Grid = 1, Camp = 2, Ring = 3 };
    enum class Rotation : int { None = 0, Y = 1, XYZ = 2, Aligned = 3, FaceOut = 4, FaceIn = 5 };
    enum Tag : unsigned { kMain = 1, kPerimeter = 2, kCollection = 4, kInterior = 8 };
    enum class SpawnGroup : int { Things = 0, Creatures = 1 };  // Creatures: characters and proxies
    enum class State : int {
        Pending = 0,
        LeftOut = 1,  // another one of its group appears in this game
        LostChance = 2,
        Placed = 3,
        Spawned = 4,
        Restored = 5  // it had finished when its level was saved
    };

    // One row of its pool: alternatives that are placed alike.
    struct SetPieceEntry {
        std::vector<std::string> objects;
        unsigned collectionIndex = 0;       // entries of one collection stand close together; 0: none
        unsigned limit = 0, remaining = 0;  // picks; a limit of 0: any number
        int weight = 0;
        bool force = false;  // placed even without room
        Rotation rotation = Rotation::None;
        float scaleMin = 1, scaleMax = 1;
        unsigned tags = 0;
        float buffer = 0;  // metres kept free around it
        bool blockPathing = true;
    };

    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void OnMoveInLevel(Level*) override;
    void OnDestroy() override;
    void UpdateBoundingBox() override;
    void GetIntersection(const Ray&, Intersection&, PhysicsSurface, bool) const override;
    bool ShouldSaveState() const override { return true; }
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    Visibility GetVisibility() const override;
    void UpdateSelf(int elapsedMs) override;

    State GetState() const { return m_state; }

private:
    struct Pool {
        std::string name;
        int weight = 0;
    };
    // An object created from an entry or from a part.
    struct PlacedObject {
        unsigned objectId = 0;
        const SetPieceEntry* entry = nullptr;
        const SetPiecePart* part = nullptr;
        WorldCoords coords = {};  // no region until a position is found
    };

    // Deciding and picking
    bool IsLeftOut() const;
    static std::vector<Pool> LoadPools(const LoadTable&);
    void Generate(const std::vector<Pool>&);
    void LoadParts(const LoadTable& pool);
    void LoadEntries(const LoadTable& pool);
    void Pick();
    SetPieceEntry* PickEntry();
    SetPiecePart* PickPart(int64_t& remainingWeight);
    void CreateObject(const std::string& record, const SetPieceEntry*, const SetPiecePart*);
    void DestroyPlacedObjects();

    // Arranging
    void Place();
    void ApplyStandardPositioning() { Scatter(&SetPiece::GetFreeLocation); }
    void ApplyRingPositioning() { Scatter(&SetPiece::GetOutlyingLocation); }
    void ApplyGridPositioning();
    void ApplyCampPositioning();
    void Scatter(bool (SetPiece::*findLocation)(PlacedObject&));
    bool GetFreeLocation(PlacedObject&);
    bool GetOutlyingLocation(PlacedObject&);
    bool GetNearbyLocation(PlacedObject&, const WorldVec3& point);
    bool GetExactLocation(PlacedObject&, const Vec3& offset);
    bool Settle(PlacedObject&, bool isFound, const WorldVec3& found, const WorldVec3& otherwise);
    void PlacePart(PlacedObject&);
    void Scale(const PlacedObject&);
    void ApplyRotation(const SetPieceEntry&, WorldCoords&);
    Vec3 DrawDirection();
    Vec3 GetDirection(const WorldVec3& from, const WorldVec3& to);  // arbitrary if the two are too close

    // Into the world
    void Spawn(SpawnGroup);
    void Spawn(Entity&, const PlacedObject&);

    // The editor shows what may appear.
    bool IsInPreviewOf(const std::string& record) const;  // also true if it is of that record itself
    void UpdatePreview(int elapsedMs);
    void DrawPreview() const;
    void DrawRadius() const;
    void AttachPreview();
    void DetachPreview();

    State m_state = State::Pending;
    unsigned m_seed = 0;  // for all of its picks; 0: not drawn yet
    RandomUniform m_random;

    Scheme m_scheme = Scheme::Standard;
    float m_placementRadius = 1;  // metres
    std::vector<SetPieceEntry> m_entries;
    int m_minToPlace = 0, m_maxToPlace = 0;
    std::vector<SetPiecePart*> m_parts;
    int m_minParts = 0, m_maxParts = 0;
    std::vector<PlacedObject> m_placedObjects;

    int m_previewTimer = 1;  // ms until it is shown
    bool m_isPreviewed = false;
};

}  // namespace GAME
