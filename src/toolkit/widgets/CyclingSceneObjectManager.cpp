/*
 * Slides panels through one visible place in an endless loop. AddObject takes the positions from
 * the panel added last, so each must be at the visible place when added. StartCycling then lines
 * the panels up, and Cycle moves them on in turn.
 */
#include "toolkit/widgets/CyclingSceneObjectManager.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(CyclingSceneObjectManager);

void CyclingSceneObjectManager::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(cycleDuration);
}

void CyclingSceneObjectManager::AddObject(Ref<SceneObject> panel) {
  if (std::ranges::find(sceneObjectsToCycle, panel) != sceneObjectsToCycle.end()) return;
  sceneObjectsToCycle.push_back(panel);
  // All panels have the same size and place, so these positions apply to each of them.
  basePosition = panel->Transform()->LocalPosition();
  const Vector3 offset(RectOf(*panel).Width(), 0, 0);
  rightPosition = basePosition + offset;
  leftPosition = basePosition - offset;
}

void CyclingSceneObjectManager::StartCycling() {
  if (cycling) cycling->Stop();
  // With a single panel, the old and the next one in Cycle would be the same.
  if (sceneObjectsToCycle.size() < 2) return;
  currentObjectIndex = 0;
  for (auto& panel : sceneObjectsToCycle) {
    // A slide left from an earlier cycle would carry the panel away from its starting place.
    Tween::KillAll(panel->Transform());
    panel->Transform()->SetLocalPosition(panel == sceneObjectsToCycle[0] ? basePosition : leftPosition);
  }
  cycling = StartRoutine(Cycle());
}

Routine CyclingSceneObjectManager::Cycle() {
  while (true) {
    co_await Seconds(cycleDuration);
    const Ref<Transform> old = sceneObjectsToCycle[size_t(currentObjectIndex)]->Transform();
    const Callback<> returnToTheLeft{this, [old, left = leftPosition] { old->SetLocalPosition(left); }};
    // At width 300 and base x 0, the old panel slides to 300 and then jumps to -300, while the
    // next one slides from -300 to 0.
    Tween::LocalMoveX(old, rightPosition.x, transitionDuration)->OnComplete(returnToTheLeft);
    currentObjectIndex = (currentObjectIndex + 1) % int(sceneObjectsToCycle.size());
    const Ref<Transform> next = sceneObjectsToCycle[size_t(currentObjectIndex)]->Transform();
    next->SetLocalPosition(leftPosition);
    Tween::LocalMoveX(next, basePosition.x, transitionDuration);
  }
}

void CyclingSceneObjectManager::Clear() {
  if (cycling) cycling->Stop();
  // The list is emptied before the panels are destroyed, so a later AtEnable starts nothing.
  for (auto& panel : std::exchange(sceneObjectsToCycle, {}))
    if (panel) panel->Destroy();
}
