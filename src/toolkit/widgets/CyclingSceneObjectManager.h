#pragma once
#include <vector>
#include "engine/core/Routine.h"
#include "engine/interface/RectTransform.h"

// Panels of the same size and place, which slide in from the left one after another. Each stays for a while, in game time. No
// template uses it yet.
class CyclingSceneObjectManager : public engine::Component {
 public:
  void AddObject(engine::Ref<engine::SceneObject> panel);
  void StartCycling();
  void Clear();  // destroys the panels
  void AtEnable() override {
    if (!sceneObjectsToCycle.empty()) StartCycling();
  }
  void Declare(engine::Declaration& d) override;

 private:
  static constexpr float transitionDuration = .2f;  // s
  engine::Routine Cycle();
  float cycleDuration = 2;  // s for which each panel stays
  std::vector<engine::Ref<engine::SceneObject>> sceneObjectsToCycle;
  int currentObjectIndex = 0;
  engine::Vector3 basePosition{0};   // where the visible panel is
  engine::Vector3 leftPosition{0};   // where hidden panels wait
  engine::Vector3 rightPosition{0};  // where panels disappear
  engine::Ref<engine::RunningRoutine> cycling;
};
