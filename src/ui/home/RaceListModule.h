#pragma once
#include <string>
#include <vector>
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIModule.h"

class CaseSlot;
class UIPopupBase;
namespace UI::Home {
class RaceListVersusPanel;
}

// The main view of the race tab: player info, the leagues of the versus races, and case slots. The button for missions is a
// component of its own, RaceListMissionsButton.
class RaceListModule : public UIModule {
 public:
  // ---- parts that show the player's profile; these functions update them
  void RefreshUserInfo();  // all parts: name, avatar, unread news and case slots
  void RefreshAvatar();
  void UpdateNewsUnreadAlert();
  void SetupCaseSlots();
  const std::vector<engine::Ref<CaseSlot>>& CaseSlots() const { return caseSlots; }

  // ---- versus races
  void VersusScrollToCurrent();         // scrolls the list of leagues to the player's league
  void VersusScrollToCurrentWithInt();  // despite its name: the same without animation

  // ---- buttons, which code can press, too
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
  void OnOrientationChanged(bool isPortrait);
  void OnSettingsClosed(engine::Ref<UIPopupBase> popup);
  static void Track(const std::vector<std::string>& labels);  // logs that a button was pressed

  // ---- cases
  void OnPressClaimSlotCase(int index);  // opens the case if it is ready; otherwise shows its contents, or explains an empty slot
  void OnSlotCaseClaimed(Row<DServerCall> item, int error);
  void OnCaseContentClosed(engine::Ref<UIPopupBase> popup);

  // ---- set by the template
  engine::Ref<engine::TextLabel> playerName;
  engine::Ref<engine::TextLabel> newsUnreadCount;
  engine::Ref<engine::RawImage> playerAvatar;
  engine::Ref<UI::Home::RaceListVersusPanel> versusPanel;
  std::vector<engine::Ref<CaseSlot>> caseSlots;
};
