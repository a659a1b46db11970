#pragma once
#include "game/profile/server/DServerCall.h"
#include "ui/dialogue/ConversationPopup.h"

class HomeScreen;

namespace UI::Home {

class RaceListVersusPanel;

// Guides a new player through the race tab: the story's opponents, the first versus races, their cases, the events. Each time the
// tab opens, it continues with the tutorial's current step.
class RaceListTutorial : public engine::Component {
 public:
  void Continue();
  void OnCaseClosed();          // called when the popup of a case in a slot has closed
  void OnOrientationChanged();  // the buttons of the tabs have been replaced
  void AtDisable() override { StopRoutines(); }

 private:
  using Conversation = engine::Ref<Popups::ConversationPopup>;
  engine::Routine ContinueWhenIdle();
  void LeadToVersus();
  void LeadToEvents();
  void ShowWhatIsNew();
  engine::Routine IntroduceVersus();
  void IntroduceSecondRace();
  engine::Routine IntroduceMissions();
  engine::Routine AskForRating();
  void ShowFingerOnFirstCaseSlot(float delay = .75f);  // s
  void OnNotificationsClosed(engine::Ref<UIPopupBase> popup);

  // ---- parts of the race tab and its screen
  engine::Ref<HomeScreen> Home() const;
  engine::Ref<RaceListVersusPanel> Versus() const;
  engine::Ref<engine::RectTransform> RaceButton() const;
  Conversation eventsConversation;  // points at the events tab
};

}  // namespace UI::Home
