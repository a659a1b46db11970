#pragma once
#include "core/MonoSingleton.h"

namespace engine {
class Projector;
class Renderer;
}  // namespace engine

namespace KovraEngine {

// Switches off the soft shadows below race cars where they are too far away to be seen: from the player's car, or from what a
// film shows in its place. It looks a few times a second; the race has one.
class ShadowProjectionManager : public MonoSingleton<ShadowProjectionManager> {
 public:
  static constexpr float shadowProjectionRenderingDistance = 174;  // m

  static void Add(engine::Ref<engine::Projector> shadow);        // outside a race it stays on
  void SetCoreObject(engine::Ref<engine::SceneObject> core);     // none: the player's car
  void ForceStartUpdate() { sinceLast = UpdateTimeProjectors; }  // with the next frame
  void EnableProjectors(bool enable);                            // of all cars, traffic too
  bool ProjectorsEnabled() const { return projectorsEnabled; }
  void EachFrame() override;

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}

 private:
  static constexpr float UpdateTimeProjectors = .348f;  // s of the game
  void UpdateShadowProjectors();
  std::vector<engine::Ref<engine::Projector>> shadowProjectors;
  engine::Ref<engine::SceneObject> CoreObject;
  float sinceLast = UpdateTimeProjectors;  // s
  bool projectorsEnabled = true;
};

// On the soft shadow below a car of the traffic: it is there while the car is seen from nearby.
class CivilianCarShadow : public engine::Component {
 public:
  static constexpr float MinCameraDistance = 100;          // m
  std::vector<engine::Ref<engine::Renderer>> m_Renderers;  // of the car
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

 private:
  bool IsWanted() const;
  engine::Ref<engine::Projector> projector;
};

}  // namespace KovraEngine
