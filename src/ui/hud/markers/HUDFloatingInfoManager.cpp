/*
 * Gives cars their floating panels and reuses these through pools. Add picks a template by car and
 * race, takes a panel from the pool or copies the template, then binds and initializes it. Remove
 * and RemoveAll hide and unbind panels and return them to their pool. The list of active panels is
 * shared by all of this, and its order after each frame decides which panel is drawn on top.
 */
#include "ui/hud/markers/HUDFloatingInfoManager.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/races/DRace.h"
#include "game/race/session/tutorials/TutorialTankerTakedown.h"
#include "game/vehicle/physics/DriftCar.h"
#include "ui/hud/markers/HUDFloatingInfoHumanOpponent.h"

using namespace engine;

namespace UI {

REGISTER(HUDFloatingInfoManager);

void HUDFloatingInfoManager::PanelTemplates::Declare(Declaration& d) {
  FIELD(Player);
  FIELD(RaceOpponent);
  FIELD(TakedownOpponent);
  FIELD(HumanOpponent);
  FIELD(TakedownOpponentTutorial);
}

void HUDFloatingInfoManager::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Templates);
}

void HUDFloatingInfoManager::AtCreation() {
  // Holds nothing but copied panels, so that AfterFrame can use places in mActiveObjects as
  // sibling indices.
  mContainer = SceneObject::Create("Container", object);
  RectOf(*mContainer).Stretch();
}

// Hides the templates, of which Acquire makes copies.
void HUDFloatingInfoManager::AtFirstFrame() {
  const PanelTemplates& t = m_Templates;
  for (Info info :
      {Info(t.Player), Info(t.RaceOpponent), Info(t.TakedownOpponent), Info(t.HumanOpponent), Info(t.TakedownOpponentTutorial)})
    info->object->SetActive(false);
}

// ---- adding and removing

void HUDFloatingInfoManager::Add(Row<DRace> race, Car car) {
  if (!car) return;
  const bool hasPanel = car->IsPlayer && mPlayerObject;  // the player's car may be added again
  const Info info = hasPanel ? Info(mPlayerObject) : Acquire(TemplateFor(*race, *car));
  if (!info) return;
  if (car->IsPlayer) mPlayerObject = info.As<HUDFloatingInfoPlayer>();
  // Acquire has already activated the panel; Initialize needs that as well as the bound car.
  info->Bind(car);
  info->Initialize();
}

HUDFloatingInfoManager::Info HUDFloatingInfoManager::TemplateFor(const DRace& race, KovraEngine::DriftCar& car) const {
  if (car.IsPlayer) return m_Templates.Player;
  // Tested before the ghost, so a car with a ghost gets a takedown panel in a takedown race.
  if (car.isTakedownTarget || race.IsModeAnyTakedown())
    return IsTakedownTutorial(race) ? Info(m_Templates.TakedownOpponentTutorial) : m_Templates.TakedownOpponent;
  if (car.ghost) return m_Templates.HumanOpponent;
  return race.IsModeAIRace() ? Info(m_Templates.RaceOpponent) : nullptr;
}

bool HUDFloatingInfoManager::IsTakedownTutorial(const DRace& race) {
  return race.IsFirstTakedownRace() || KovraEngine::Tutorials::TutorialTankerTakedown::IsInstantiated();
}

HUDFloatingInfoManager::Info HUDFloatingInfoManager::Acquire(Info infoTemplate) {
  if (!infoTemplate) return nullptr;
  // The key is the concrete class of the panel, and Release uses the same one. Templates of the
  // same class would therefore share a pool and get each other's copies.
  std::deque<Info>& pool = mPools[typeid(*infoTemplate)];
  Info info;
  if (pool.empty()) info = infoTemplate->object->Copy(mContainer)->Get<HUDFloatingInfo>();
  else {
    info = pool.front();
    pool.pop_front();
  }
  mActiveObjects.push_back(info);
  info->object->SetActive(true);
  return info;
}

// Leaves mActiveObjects alone; the callers take the panel out of it first.
void HUDFloatingInfoManager::Release(Info info) {
  info->object->SetActive(false);
  info->Unbind();
  mPools[typeid(*info)].push_back(info);
}

void HUDFloatingInfoManager::Remove(Car car) {
  if (!car) return;
  const auto found = std::ranges::find_if(mActiveObjects, [&](const Info& info) { return info->Data() == car; });
  if (found == mActiveObjects.end()) return;
  // A copy, since erasing invalidates the iterator.
  const Info info = *found;
  mActiveObjects.erase(found);
  if (info == mPlayerObject) mPlayerObject = nullptr;
  Release(info);
}

void HUDFloatingInfoManager::RemoveAll() {
  for (auto& info : std::exchange(mActiveObjects, {})) Release(info);
  mPlayerObject = nullptr;
}

Ref<HUDFloatingInfoTakedownOpponentTutorial> HUDFloatingInfoManager::GetTakedownFloatingTutorial() const {
  for (auto& info : mActiveObjects)
    if (auto tutorial = info.As<HUDFloatingInfoTakedownOpponentTutorial>()) return tutorial;
  return nullptr;
}

// Draws the panels of cars further behind on top, since these are nearer to the camera.
void HUDFloatingInfoManager::AfterFrame() {
  // Positions 2, 0, 1 are sorted to 0, 1, 2, and the last is drawn on top. The stable sort keeps
  // panels with equal positions from swapping places.
  auto racePosition = [](const Info& info) { return info->Data() ? info->Data()->CurrentRacePosition : 0; };
  std::ranges::stable_sort(mActiveObjects, {}, racePosition);
  // Going upwards keeps the indices that are already set: moving a panel forward to i only shifts
  // those behind it. Pooled panels end up after the active ones.
  for (size_t i = 0; i < mActiveObjects.size(); ++i)
    if (SceneObject& info = *mActiveObjects[i]->object; info.SiblingIndex() != int(i)) info.SetSiblingIndex(int(i));
}

}  // namespace UI
