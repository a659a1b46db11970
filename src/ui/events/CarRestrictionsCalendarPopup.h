#pragma once
#include <string>
#include <vector>
#include "game/meta/events/ChallengeInfo.h"
#include "toolkit/framework/UIPopupBase.h"

class CarRestrictionInfoPanel;
class EventTimeLeft;
class KovraButton;

// A row of the calendar below: the car restrictions of one round, and the time until the round ends or begins.
class RoundCarRestriction : public engine::RectPart {
 public:
  void ShowCurrent(const engine::Shared<ChallengeInfo>& challenge);
  void ShowUpcoming(int roundNumber, const CarRestriction& restriction, float secondsUntilStart);
  void Declare(engine::Declaration& d) override;

 private:
  void Show(const std::string& roundText, engine::Color color, const CarRestriction& restriction);

  engine::Ref<engine::TextLabel> roundNumberLabel;
  engine::Ref<engine::TextLabel> timerHeader;
  engine::Ref<EventTimeLeft> eventTimeLeft;
  engine::Ref<CarRestrictionInfoPanel> carRestrictionInfoPanel;
  engine::Ref<engine::SceneObject> bg;  // marks the current round
};

namespace UI::Popups {

// Lists the car restrictions of a challenge's current and upcoming rounds, so that players can get the right cars in time.
class CarRestrictionsCalendarPopup : public UIPopupBase {
 public:
  static engine::Ref<CarRestrictionsCalendarPopup> ShowCarRestrictionCalendar(engine::Shared<ChallengeInfo> challenge);
  void EachFrame() override;
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialise(engine::Shared<ChallengeInfo> challenge);
  void UpdateRoundCarRestrictions();

  engine::Shared<ChallengeInfo> challengeInfo;
  engine::Ref<engine::TextLabel> headerLabel;
  engine::Ref<RoundCarRestriction> roundCarRestrictionToClone;
  std::vector<engine::Ref<RoundCarRestriction>> rounds;
  engine::Ref<KovraButton> closeButton;
};

}  // namespace UI::Popups
