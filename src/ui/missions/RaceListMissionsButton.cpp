#include "ui/missions/RaceListMissionsButton.h"
#include "data/sheets/audio/sounds.h"
#include "data/sheets/ui/Character.h"
#include "data/sheets/ui/Copy.h"
#include "engine/animation/Tween.h"
#include "engine/core/Register.h"
#include "meta/missions/MissionData.h"
#include "profile/UserCaseData.h"
#include "profile/UserData.h"
#include "profile/UserGiftsData.h"
#include "profile/UserMissionsData.h"
#include "profile/UserProgressData.h"
#include "profile/UserTutorialData.h"
#include "profile/server/ErrorCode.h"
#include "ui/events/HomeLiveEventsModule.h"
#include "ui/framework/AnimationHelper.h"
#include "ui/framework/Spinner.h"
#include "ui/framework/UIPopupManager.h"
#include "ui/framework/UIScreenManager.h"
#include "ui/home/HomeScreen.h"
#include "ui/missions/MissionPopup.h"
#include "ui/versus/RaceListVersusLeagueItem.h"
#include "ui/versus/RaceListVersusPanel.h"

using namespace engine;

namespace UI::Home {

REGISTER(RaceListMissionsButton);

static UserData& User() { return Storage::User(); }

void RaceListMissionsButton::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(character); FIELD(padlock); FIELD(claimCountContainer); FIELD(claimCountLabel); FIELD(state); CALL(OnButtonClicked);
}

int RaceListMissionsButton::CountClaimable() {
  const bool isGiftReady = User().GiftsData().IsNextGiftClaimable() && User().TutorialData().HasCompletedTutorial();
  return int(User().MissionsData().GetAllUnclaimedMissions().size()) + int(User().CaseData().IsMissionCaseClaimable()) + int(isGiftReady);
}

void RaceListMissionsButton::Initialize() {
  auto& texts = Data_UI::Copy();
  const bool isOpen = UserTutorialData::AreMissionsUnlocked();
  const int waiting = isOpen ? CountClaimable() : 0;
  padlock->SetActive(!isOpen);
  claimCountContainer->SetActive(waiting > 0);
  claimCountLabel->SetText(std::to_string(waiting));
  state->SetText(!isOpen ? texts.Misc_Tutorial_UnlocksAtRespectPoints()->Vars(UserTutorialData::VersusPointsToUnlockMissions)
                         : (waiting > 0 ? texts.Popup_Missions_Claim() : texts.Popup_Missions_CollectStars())->copy());
  Row<DStoryCharacter> who;
  if (isOpen)
    for (auto& mission : User().MissionsData().GetMissions())
      if (!who && mission && !mission->IsClaimed() && mission->Mission()->dialogue) who = mission->Mission()->dialogue->GetCharacter();
  character->Bind(who || !isOpen ? who : Row<DStoryCharacter>(Data_UI::Character().Char_Selvane()));
}

void RaceListMissionsButton::ShowFloatingLockedMessage() {
  const std::string text = Data_UI::Copy().Misc_Tutorial_ReachRespectPoints()->Vars(UserTutorialData::VersusPointsToUnlockMissions);
  AnimationHelper::AnimateFloatingText("MissionButtonLocked", text, Vector2(rect.ToScreen()(rect.Rect().Center())), &rect);
}

// ---- to the board, with all that is new on it

void RaceListMissionsButton::OnButtonClicked() {
  if (!UserTutorialData::AreMissionsUnlocked()) return ShowFloatingLockedMessage();
  Spinner::Show(false, nullptr);
  User().MissionsData().UpdateMissions(To<&RaceListMissionsButton::OnMissionsUpdated>(this), false);
}
void RaceListMissionsButton::OnMissionsUpdated(Row<DServerCall> item, int error) {
  if (error == ErrorCode::NO_ERROR) return User().GiftsData().RefreshFreeGiftsIfRequired(To<&RaceListMissionsButton::OnFreeGiftsUpdated>(this));
  Spinner::Hide();
  UIPopupManager::ShowUnhandledError(item, error, nullptr, {});
}
void RaceListMissionsButton::OnFreeGiftsUpdated(Row<DServerCall>, int error) {
  Spinner::Hide();
  if (error != ErrorCode::NO_ERROR || IsGone()) return;
  Popups::MissionPopup::ShowMissionsPopup(To<&RaceListMissionsButton::OnMissionPopupClosed>(this));
  Data_Audio::sounds().UIGameSetupSelectPanel()->Play();
}

// A mission that is played in another mode leads on to it.
void RaceListMissionsButton::OnMissionPopupClosed(Ref<UIPopupBase>) {
  if (IsGone() || UIScreenManager::Transitioning()) return;
  Initialize();
  const Shared<MissionData> mission = User().ProgressData().currentMission;
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  if (!mission || !mission->HasGameModeRestriction() || !home) return;
  const Row<DGameMode> mode = mission->RestrictedGameMode();
  if (mode->GameMode() == eGameMode::Challenge) {
    home->liveEventsModule()->EventIdToSelectWhenLoaded = mode->id;
    home->SelectTab(MainNavModules::Events);
  } else if (mode->GameMode() == eGameMode::Versus)
    if (const Ref<RaceListVersusPanel> panel = home->object->Get<RaceListVersusPanel>(Reach::Below)) panel->GetCurrentVersusLeagueItem()->OnRaceClick();
}

}  // namespace UI::Home
