#pragma once
#include "core/Layers.h"
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"
#include "game/data/races/DRace.h"

// Small things that level makers put on objects of a track.

// On a trigger. The player's car crashes when something deadly comes in.
class DeathCollider : public engine::Component {
 public:
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;
};

// On a trigger: goes away once the player has been there.
class Waypoint : public engine::Component {
 public:
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;
};
class EndZoneTrigger : public Waypoint {};

// Marks the collider of a wall that isn't seen.
class InvisWall : public engine::Component {};

// For those who make roads: the parts of such a thing may be joined with those of others, below an object that is a
// MeshCombineParent. Dressing::JoinMarked does it, and takes both marks away.
class MeshCombineParent : public engine::Component {};
namespace KovraEngine {
class CombinableObject : public engine::Component {};
}  // namespace KovraEngine

// For those who make roads: it shall stand on the ground. Dressing::AlignToGround reads it; no race ever sees it.
class GroundAlign : public engine::Component {
 public:
  bool adoptGroundNormal = false;            // leans as the ground does
  float groundNormalPercentage = 1;          // how much of that, from 0 to 1
  engine::Vector3 grondNormalOffset{0};      // degrees that it is turned beside
  float yPaddingOnGroundPin = .5f;           // m above the ground
  bool liveSnap = false;                     // also when its maker moves it afterwards
  int layerMask = LayerMasks::EngineGround;  // what is ground
  void Declare(engine::Declaration& d) override;
  void AtCreation() override { DestroyAtFrameEnd(); }
};

namespace KovraEngine {

// Takes its object out of some kinds of race.
class ContextualTrackObject : public engine::Component {
 public:
  ENUM_IN_CLASS(GameMode, Nothing = 0, Takedown = 1, Destruction = 2, AirTime = 4, Collection = 8, TimeTrial = 16, Catchup = 32,
      EndlessTakedown = 64, EndlessDistance = 128, TutorialRace = 256, Survival = 512, AIRace = 1024, GhostRace = 2048,
      Endless = 4096, WildcardRace = 8192)
  int disableInModes = 0;  // GameMode bits
  static int GetGameModeMaskFromRace(Row<DRace> race);
  bool GetActiveByRace(Row<DRace> race) const { return !(GetGameModeMaskFromRace(race) & disableInModes); }
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;  // until there is a race
};

}  // namespace KovraEngine

// Shows one of its object's children, drawn anew in each copy.
class RandomObjectSelector : public engine::Component {
 public:
  bool isBesideRoad = false;  // the game's own numbers stay as they are; with the same seed the same stands at the same place
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;

 private:
  int Draw(int count) const;
};

// Brings templates to places below its object as the player comes near, and switches them off once he is past: of a long road,
// only the part around him costs anything. What he takes along, or still has before him, stays.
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
  void Fill();
  void SwitchOffBehind(float z);
  void BelongBeneath(engine::SceneObject& thing);
  bool filled = false;
};
