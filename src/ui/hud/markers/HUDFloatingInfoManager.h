#pragma once
#include <deque>
#include <typeindex>
#include <unordered_map>
#include <vector>
#include "engine/core/Pointers.h"
#include "ui/hud/markers/HUDFloatingInfoOpponents.h"
#include "ui/hud/markers/HUDFloatingInfoPlayer.h"

class DRace;

namespace UI {

class HUDFloatingInfoHumanOpponent;

// Gives each car of a race a panel of the right type, and pools unused panels. Panels of cars further behind are drawn on top.
class HUDFloatingInfoManager : public engine::Component {
 public:
  using Car = engine::Ref<KovraEngine::DriftCar>;
  struct PanelTemplates {  // the panels that are copied; each has a class of its own, by which unused copies are pooled
    engine::Ref<HUDFloatingInfoPlayer> Player;
    engine::Ref<HUDFloatingInfoRaceOpponent> RaceOpponent;
    engine::Ref<HUDFloatingInfoTakedownOpponent> TakedownOpponent;
    engine::Ref<HUDFloatingInfoHumanOpponent> HumanOpponent;
    engine::Ref<HUDFloatingInfoTakedownOpponentTutorial> TakedownOpponentTutorial;
    void Declare(engine::Declaration& d);
  };

  void Add(engine::Row<DRace> race, Car car);
  void Remove(Car car);
  void RemoveAll();
  engine::Ref<HUDFloatingInfoPlayer> PlayerInfo() const { return mPlayerObject; }  // null if the player's car has no panel
  // Returns the panel of the lesson about the first takedown, or null.
  engine::Ref<HUDFloatingInfoTakedownOpponentTutorial> GetTakedownFloatingTutorial() const;

  void AtCreation() override;
  void AtFirstFrame() override;
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  using Info = engine::Ref<HUDFloatingInfo>;
  Info TemplateFor(const DRace& race, KovraEngine::DriftCar& car) const;  // null if the car gets no panel
  Info Acquire(Info infoTemplate);
  void Release(Info info);
  static bool IsTakedownTutorial(const DRace& race);

  std::unordered_map<std::type_index, std::deque<Info>> mPools;  // unused panels, by class
  std::vector<Info> mActiveObjects;                              // panels in use
  engine::Ref<HUDFloatingInfoPlayer> mPlayerObject;
  engine::Ref<engine::SceneObject> mContainer;
  PanelTemplates m_Templates;
};

}  // namespace UI
