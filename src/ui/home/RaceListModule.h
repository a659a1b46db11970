#pragma once
#include "profile/DServerCall.h"
#include "ui/framework/UIModule.h"

class CaseSlot;
class KovraButton;
class MainNav;
class UIPopupBase;
namespace UI::Home { class RaceListVersusPanel; }
namespace UI::Popups { class ConversationPopup; struct ConversationLine; struct ConversationPopupSettings; }

// The main view of the race tab: who plays, the leagues of the versus races, missions and case slots.
//   RaceListModule.cpp      the view and its buttons
//   RaceListTutorials.cpp   leads a new player through it
class RaceListModule : public UIModule {
 public:
  const std::vector<engine::Ref<CaseSlot>>& CaseSlots() const { return caseSlots; }
  void SetupCaseSlots();                               // as the profile says
  void RefreshUserInfo();
  void UpdateNewsUnreadAlert();
  void RefreshAvatar();
  void VersusScrollToCurrent();                        // to the player's league; WithInt: at once
  void VersusScrollToCurrentWithInt();

  void ShowFingerOnFirstCaseSlot(float delay);         // s
  void DoMissionButtonTutorialSequence();              // missions are open from now on

  void OnMissionsButtonPressed();
  void OnSettingsButtonPressed();
  void OnNewsButtonPressed();

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  void OnShapeChanged();
  void OnPressClaimSlotCase(int index);
  void OnSlotCaseClaimed(Row<DServerCall> item, int error);
  void OnCaseContentClosed(engine::Ref<UIPopupBase> popup);
  void OnSettingsClosed(engine::Ref<UIPopupBase> popup);
  void OnNewsClosed(engine::Ref<UIPopupBase> popup);

  engine::Routine LeadPlayer();                        // once no popup is in the way
  void TutorialSetup_OnRails();
  void TutorialSetup_OffRails();
  void Say(const UI::Popups::ConversationLine& line, const UI::Popups::ConversationPopupSettings& settings, float delay);
  void Say(const UI::Popups::ConversationLine& line);
  engine::Routine IntroduceVersus();
  engine::Routine WaitForPopup();                      // the last one that was shown
  void PointAtEvents();

  engine::Ref<UI::Popups::ConversationPopup> currentConvoPopup;
  engine::Ref<KovraButton> missionsButton;
  engine::Ref<MainNav> mainNav;                        // of the home screen
  engine::Ref<engine::TextLabel> playerName, newsUnreadCount;
  engine::Ref<engine::RawImage> playerAvatar;
  engine::Ref<UI::Home::RaceListVersusPanel> versusPanel;
  std::vector<engine::Ref<CaseSlot>> caseSlots;
};
