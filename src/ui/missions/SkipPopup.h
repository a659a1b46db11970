#pragma once
#include <cstdint>
#include <string>
#include <utility>
#include "game/data/races/DRace.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIPopupBase.h"
#include "toolkit/widgets/CountdownTimersManager.h"
#include "toolkit/widgets/KovraButton.h"

class MissionData;

namespace UI::Popups {

// Offers to skip a mission, or a race of a series: free once a day, otherwise for gold.
class SkipPopup : public UIPopupBase {
 public:
  // These functions return null if a SkipPopup is open already. `closed` isn't called then.
  static engine::Ref<SkipPopup> ShowSkipPopup(Row<DRace> race, ClosedCallback closed) {
    return Show(race, nullptr, std::move(closed));
  }
  static engine::Ref<SkipPopup> ShowSkipPopup(engine::Shared<MissionData> mission, ClosedCallback closed) {
    return Show(nullptr, mission, std::move(closed));
  }
  bool DidSkipRace() const { return didSkipRace; }  // true if the server has confirmed that the race or mission is skipped

  void OnPressSkipRace();
  void ButtonClose() { ClosePopup(); }
  void OnPopupClosed() override;
  void Declare(engine::Declaration& d) override;

 private:
  static engine::Ref<SkipPopup> Show(Row<DRace> race, engine::Shared<MissionData> mission, ClosedCallback closed);
  void UpdateState();  // shows the current offer, which changes when the next free skip is due
  struct Offer {
    bool isFree;
    int cost;              // gold
    int64_t nextFreeSkip;  // ticks
  };
  void ShowOffer(const Offer& offer);
  static void TrackSkip(const std::string& name);  // reports the skip to analytics
  void OnSkipReturned(Row<DServerCall> item, int error);

  Row<DRace> race;  // either race or mission is set
  engine::Shared<MissionData> mission;
  bool didSkipRace = false;
  engine::Ref<engine::TextLabel> title;
  engine::Ref<engine::TextLabel> timerText;
  engine::Ref<engine::TextLabel> skipCost;
  engine::Ref<engine::TextLabel> oneFreeSkipPerDay;
  engine::Ref<KovraButton> freeSkipButton;
  engine::Ref<KovraButton> goldSkipButton;
  engine::Ref<engine::SceneObject> nextFreeSkipContainer;
  CountdownTimersManager::Timer timer;
};

}  // namespace UI::Popups
