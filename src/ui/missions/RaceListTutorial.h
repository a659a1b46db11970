#pragma once
#include "game/profile/server/DServerCall.h"
#include "ui/dialogue/ConversationPopup.h"

class HomeScreen;

namespace UI::Home {

class RaceListVersusPanel;

// Takes a new player by the hand on the race tab: who they are after, the first versus races, their cases, the events. Each time
// the tab opens it goes on where the tutorial stands.
class RaceListTutorial : public engine::Component {
 public:
  void Continue();
  void OnCaseClosed();    // the popup of a case in a slot has closed
  void OnShapeChanged();  // the tabs' buttons are others now
  void AtDisable() override { StopRoutines(); }

 private:
  using Talk = engine::Ref<Popups::ConversationPopup>;
  engine::Routine Lead();
  void LeadToVersus();
  void LeadToEvents();
  void ShowWhatIsNew();
  engine::Routine IntroduceVersus();
  engine::Routine IntroduceMissions();
  engine::Routine AskForRating();
  void ShowFingerOnFirstCaseSlot(float delay);
  void OnNotificationsClosed(engine::Ref<UIPopupBase> popup);
  engine::Ref<HomeScreen> Home() const;
  engine::Ref<RaceListVersusPanel> Versus() const;
  engine::Ref<engine::RectTransform> RaceButton() const;
  Talk atEvents;  // points at their tab
};

}  // namespace UI::Home
