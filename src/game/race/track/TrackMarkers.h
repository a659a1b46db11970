#pragma once
#include <string>
#include <vector>
#include "core/Layers.h"
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"
#include "game/data/races/DRace.h"

// Small components that level designers put on objects of a track.

// For a trigger: the player's car crashes when something deadly enters it.
class DeathCollider : public engine::Component {
 public:
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;
};

// For a trigger: disappears once the player has been there.
class Waypoint : public engine::Component {
 public:
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;
};
class EndZoneTrigger : public Waypoint {};

// Marks the collider of an invisible wall.
class InvisWall : public engine::Component {};

// For road design: objects with this mark may be merged with others below the same MeshCombineParent. Dressing::JoinMarked merges
// them, and removes both marks.
class MeshCombineParent : public engine::Component {};
namespace KovraEngine {
class CombinableObject : public engine::Component {};
}  // namespace KovraEngine

// For road design: aligns the object with the ground. Dressing::AlignToGround evaluates it; it doesn't exist during races.
class GroundAlign : public engine::Component {
 public:
  bool adoptGroundNormal = false;            // tilts the object like the ground
  float groundNormalPercentage = 1;          // amount of tilt, from 0 to 1
  engine::Vector3 grondNormalOffset{0};      // additional rotation in degrees
  float yPaddingOnGroundPin = .5f;           // m above the ground
  bool liveSnap = false;                     // keeps the mark, so that the object is aligned again the next time
  int layerMask = LayerMasks::EngineGround;  // layers that count as ground
  void Declare(engine::Declaration& d) override;
  void AtCreation() override { DestroyAtFrameEnd(); }
};

namespace KovraEngine {

// Deactivates its object in certain race modes.
class ContextualTrackObject : public engine::Component {
 public:
  ENUM_IN_CLASS(GameMode, Nothing = 0, Takedown = 1, Destruction = 2, AirTime = 4, Collection = 8, TimeTrial = 16, Catchup = 32,
      EndlessTakedown = 64, EndlessDistance = 128, TutorialRace = 256, Survival = 512, AIRace = 1024, GhostRace = 2048,
      Endless = 4096, WildcardRace = 8192)
  int disableInModes = 0;  // GameMode bits
  static int GetGameModeMaskFromRace(Row<DRace> race);
  bool GetActiveByRace(Row<DRace> race) const { return !(GetGameModeMaskFromRace(race) & disableInModes); }
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;  // only until there is a race
};

}  // namespace KovraEngine

// Shows one of its object's children, chosen at random for each copy.
class RandomObjectSelector : public engine::Component {
 public:
  bool isBesideRoad = false;  // doesn't affect the game's random numbers; the same seed gives the same child at the same position
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;

 private:
  int Draw(int count) const;
};

// Creates objects from templates when the player approaches, and deactivates them once the player has passed, so that only the part
// of a long road around the player has a cost. Objects that the player has pushed along, or that are still ahead, stay.
class FilledWhenNear : public engine::Component {
 public:
  struct Thing {
    std::string path;
    engine::Vector3 place{0};
    float yaw = 0;  // degrees
    void Declare(engine::Declaration& d);
  };
  std::vector<Thing> things;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  void CreateObjects();
  void DeactivateBehind(float z);
  void MoveToPieceBelow(engine::SceneObject& child);
  bool isFilled = false;
};
