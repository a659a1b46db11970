#include "ui/loading/StartScreens.h"
#include "engine/animation/Tween.h"
#include "engine/core/Register.h"
#include "game/boot/Automation.h"
#include "game/boot/Splash.h"
#include "game/meta/missions/FTUETracker.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"
#include "game/profile/server/UnhandledError.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/services/AdsManager.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/home/Header.h"
#include "ui/versus/RaceListVersusLeagueItem.h"

using namespace engine;

namespace UI {

REGISTER(StartupScreen);
REGISTER(UpdatingContentScreen);
REGISTER(UserStartScreen);

static void GoTo(UIScreenType type) {
  UIScreenManager::SwitchScreen(type, {.forceIfTransitioning = true, .recordScreenHistory = false});
}

// ---- start-up

Routine StartupScreen::OnScreenOpen() {
  ForceOpenScreen();
  if (auto colorGrading = ColorGradeManager::Instance()) colorGrading->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_garage);
  co_await NextFrame();
  co_await Seconds(1);  // the splash should be seen before the game is busy
  makingServerCall = true;
  Storage::User().InitUserAndServer(To<&StartupScreen::OnServerInit>(this));
  while (makingServerCall) co_await NextFrame();  // until then, the screen counts as opening
}

void StartupScreen::OnServerInit(Row<DServerCall> item, int error) {
  if (error != ErrorCode::SUCCESS)
    return ShowUnhandledError(item.Get(), error, {.callback = To<&StartupScreen::OnNeedToRetry>(this)});
  makingServerCall = false;
  Automation::CheckCommandLineForTutorial();
  GoTo(UIScreenType::UpdatingContent);
}

void StartupScreen::OnNeedToRetry() {
  Tween::Delay(.5f, To(this, [this] { Storage::User().InitUserAndServer(To<&StartupScreen::OnServerInit>(this)); }))->SetUnscaled();
}

// ---- known or new player

Routine UpdatingContentScreen::OnScreenOpen() {
  co_await UIScreenBase::OnScreenOpen();
  GoToGame();
}

void UpdatingContentScreen::GoToGame() {
  Header::Reset();
  Spinner::Hide();
  if (Storage::User().IsLoggedIn()) return GoTo(UIScreenType::UserStart);
  Splash::MarkAsReadyToClose();
  GoTo(UIScreenType::AgeGate);
}

// ---- start for known players

Routine UserStartScreen::OnScreenOpen() {
  Spinner::ShowInstantly();
  co_await UIScreenBase::OnScreenOpen();
  processingUserStart = true;
  Storage::ServerSettings().KeepAliveAndCheckLatency(To<&UserStartScreen::OnLatencyCheckPerformed>(this));
  while (processingUserStart) co_await NextFrame();  // until then, the screen counts as opening
  Spinner::Hide();
}

Routine UserStartScreen::KeepQuerying() {
  constexpr float retryInterval = .348f;  // s
  co_await Seconds(retryInterval);
  Storage::ServerSettings().KeepAliveAndCheckLatency(To<&UserStartScreen::OnLatencyCheckPerformed>(this));
}

void UserStartScreen::OnLatencyCheckPerformed(Row<DServerCall>, int error) {
  if (error != ErrorCode::SUCCESS) {
    if (keepQueryingRoutine) keepQueryingRoutine->Stop();  // otherwise, two checks would run side by side from now on
    keepQueryingRoutine = StartRoutine(KeepQuerying());
    return;
  }
  OnFinishedLogin();
  const bool hasReward = Storage::User().StatsData().CheckVersionAndReturningRewards();
  if (!hasReward) return OpenFirstScreen();
  // This opens the rewards screen, which leads back here. If it fails, the game starts without the reward.
  Storage::User().StatsData().ClaimVersionOrUserReward(To(this, [this] { StartRoutine(ContinueWithoutReward()); }));
}

Routine UserStartScreen::ContinueWithoutReward() {
  while (UIPopupManager::IsAnyPopupOpen()) co_await NextFrame();  // the message that explains the error
  OpenFirstScreen();
}

void UserStartScreen::OnFinishedLogin() {
  processingUserStart = false;
  Splash::MarkAsReadyToClose();
  FTUETracker::CompleteObjective("Load_Application");
  Storage::User().SetRegistrationComplete();
  if (UserSettingsData::GDPR_HasConsented()) AdsManager::Init();
}

void UserStartScreen::OpenFirstScreen() {
  const bool hasOpenedTutorial = Storage::User().TutorialData().CheckTutorialAtStartup();
  if (hasOpenedTutorial) return;
  Home::RaceListVersusLeagueItem::PrepareCar();  // draws a large picture of the car; the splash still hides this delay
  GoTo(UIScreenType::Home);
}

}  // namespace UI
