/*
 * Runs the main view of the race tab: it shows the player's name, avatar, unread news and case
 * slots, and answers presses on buttons and slots. OnOpen, the start of a session and the closing
 * of the settings all lead to RefreshUserInfo, which reads these parts again from Storage::User().
 * A pressed slot that holds a case either starts a claim or opens a popup with the contents, and
 * both paths return through callbacks that set up the slots again. These two callbacks can arrive
 * after the module is destroyed, so they check IsDestroyed before they touch it.
 */
#include "ui/home/RaceListModule.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/Spinner.h"
#include "ui/cases/CaseContentPopup.h"
#include "ui/cases/CaseSlot.h"
#include "ui/home/Header.h"
#include "ui/home/NewsPopup.h"
#include "ui/missions/RaceListMissionsButton.h"
#include "ui/missions/RaceListTutorial.h"
#include "ui/settings/SettingsPopup.h"
#include "ui/versus/RaceListVersusPanel.h"

using namespace engine;
using UI::Header, UI::Spinner;

REGISTER(RaceListModule);

void RaceListModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(playerName);
  FIELD(newsUnreadCount);
  FIELD(playerAvatar);
  FIELD(versusPanel);
  FIELD(caseSlots);
  CALL(OnSettingsButtonPressed);
  CALL(OnNewsButtonPressed);
}

void RaceListModule::AtCreation() {
  UIModule::AtCreation();
  Storage::User().OnSessionStarted.Add<&RaceListModule::RefreshUserInfo>(this);
  Storage::User().NewsData().OnNewsChanged.Add<&RaceListModule::UpdateNewsUnreadAlert>(this);
  // The index is captured by value, so each slot keeps its own number, such as 2 for the third
  // slot, after the loop has moved on.
  for (int i = 0; i < int(caseSlots.size()); ++i)
    caseSlots[size_t(i)]->OnPressed = To(this, [this, i] { OnPressClaimSlotCase(i); });
}

void RaceListModule::AtEnable() { ResponsiveOrientationTrigger::OnChanged.Add<&RaceListModule::OnOrientationChanged>(this); }
void RaceListModule::AtDisable() { ResponsiveOrientationTrigger::OnChanged.Remove<&RaceListModule::OnOrientationChanged>(this); }

void RaceListModule::OnOrientationChanged(bool isPortrait) {
  if (isPortrait) RefreshAvatar();  // in landscape, the header shows the avatar
  object->Get<UI::Home::RaceListTutorial>()->OnOrientationChanged();
}

void RaceListModule::OnOpen() {
  Header::SetCashAndGoldButtonsActive(true);
  UIModule::OnOpen();
  versusPanel->Initialize();
  object->Get<UI::Home::RaceListMissionsButton>(Scope::Descendants)->RevealName();
  RefreshUserInfo();
  // Continues last, once the versus panel is initialized and the case slots are set up.
  object->Get<UI::Home::RaceListTutorial>()->Continue();
}

void RaceListModule::OnClose() {
  for (auto& slot : caseSlots) slot->SetTimer(/*enabled=*/false);
  UIModule::OnClose();
}

// ---- player info, settings, news

void RaceListModule::RefreshUserInfo() {
  playerName->SetText(Storage::User().DisplayName());
  RefreshAvatar();
  UpdateNewsUnreadAlert();
  SetupCaseSlots();
}

void RaceListModule::RefreshAvatar() {
  // The texture comes through a callback, so playerAvatar is checked when it arrives and not
  // before the request. A null texture is replaced by the placeholder.
  Storage::User().GetProfileAvatar(To(this, [this](Ref<Texture> texture, bool) {
    if (playerAvatar) playerAvatar->SetTexture(texture ? texture : Assets::avatarMissingTexture());
  }));
}

void RaceListModule::UpdateNewsUnreadAlert() { UI::Popups::ShowUnreadCount(newsUnreadCount); }

void RaceListModule::OnSettingsButtonPressed() {
  Track({"Settings"});
  UI::Popups::SettingsPopup::ShowSettingsPopup(To<&RaceListModule::OnSettingsClosed>(this));
}

void RaceListModule::OnSettingsClosed(Ref<UIPopupBase>) {
  // The header isn't part of this module, so it is reset even if the module is gone by now.
  Header::Reset();
  if (!IsDestroyed()) RefreshUserInfo();
}

void RaceListModule::OnNewsButtonPressed() {
  Track({"News"});
  UI::Popups::NewsPopup::RefreshAndShow(To(this, [](Ref<UIPopupBase>) { Header::Reset(); }));
}

void RaceListModule::Track(const std::vector<std::string>& labels) {
  Data_Common::Tracking().Event_Race()->LogEvent({.action = {"Press"}, .label = labels});
}

// ---- races

void RaceListModule::VersusScrollToCurrent() { versusPanel->ScrollToCurrentLeague(); }
void RaceListModule::VersusScrollToCurrentWithInt() { versusPanel->ScrollToCurrentLeagueWithInt(); }

void RaceListModule::OnMissionsButtonPressed() { object->Get<UI::Home::RaceListMissionsButton>(Scope::Descendants)->OpenBoard(); }

// ---- cases

void RaceListModule::SetupCaseSlots() {
  for (size_t i = 0; i < caseSlots.size(); ++i) caseSlots[i]->SetSlot(int(i));
}

void RaceListModule::OnPressClaimSlotCase(int index) {
  UserCaseData& cases = Storage::User().CaseData();
  CaseSlot& slot = *caseSlots.at(size_t(index));
  // Must come before the tracking below, which reads the slot's case and would find none in an
  // empty slot.
  if (!cases.IsSlotFilled(index)) return slot.ShowTooltip();

  const std::string_view caseType = EnumNames<eCaseType>::Of(slot.CaseData()->Case->caseType);
  const std::string_view state = EnumNames<CaseSlotState>::Of(slot.State());
  Track({"Case", std::string(caseType), std::string(state)});

  if (cases.IsSlotClaimable(index)) {
    // Stays up until OnSlotCaseClaimed hides it, so the claim has to call back after a failure,
    // too.
    Spinner::Show();
    const delegateLoaded onClaimed = To<&RaceListModule::OnSlotCaseClaimed>(this);
    cases.AttemptToClaimSlot(index, Header::HoldUpdates(Header::Until::CaseOpened, onClaimed));
  } else UI::Popups::CaseContentPopup::ShowCaseContentPopup(index, To<&RaceListModule::OnCaseContentClosed>(this));
}

void RaceListModule::OnCaseContentClosed(Ref<UIPopupBase>) {
  if (IsDestroyed()) return;
  SetupCaseSlots();
  object->Get<UI::Home::RaceListTutorial>()->OnCaseClosed();
}

void RaceListModule::OnSlotCaseClaimed(Row<DServerCall> item, int error) {
  // Comes first, so that the spinner goes away whatever the result and even if the module is
  // destroyed.
  Spinner::Hide();
  // Done before the error check, so that the slots are also set up again after a failed claim.
  if (!IsDestroyed()) SetupCaseSlots();
  // After an error, the tutorial doesn't advance and no reveal screen opens.
  if (error != ErrorCode::SUCCESS) return ShowUnhandledError(item.Get(), error);
  UI::Popups::CaseContentPopup::AdvanceTutorial();
  Storage::User().CaseData().GoToCaseRevealScreenForCaseRewards();
}
