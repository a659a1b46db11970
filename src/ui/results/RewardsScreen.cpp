#include "ui/results/RewardsScreen.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/meta/events/OpponentData.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/HideFlags.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/modes/DSpecialEvent.h"
#include "game/race/session/LevelGoalCheck.h"
#include "toolkit/framework/HomeHistoryTag.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/cases/CaseOpeningModule.h"
#include "ui/cases/SlotCaseModule.h"
#include "ui/garage/CarRevealScreen.h"
#include "ui/home/Header.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/results/LevelUpModule.h"

using namespace engine;
using UI::Garage::CarRevealModule, UI::Garage::CarRevealScreen;

REGISTER(RewardsScreen);

Static<bool> RewardsScreen::isOpen;

void RewardsScreen::Declare(Declaration& d) {
  UIScreenBase::Declare(d);
  FIELD(caseImage);
  FIELD(caseOpeningModule);
  FIELD(slotCaseModule);
  FIELD(levelUpModule);
}

void RewardsScreen::AtCreation() {
  UIScreenBase::AtCreation();
  const Ref<UIModuleGroup> modules = object->Get<UIModuleGroup>();
  modules->AddModule(caseOpeningModule);
  modules->AddModule(slotCaseModule);
  modules->AddModule(levelUpModule);
  PendingRewards::OnRewardsAdded.Add<&RewardsScreen::OnRewardAdded>(this);
}

// ---- opening and closing

Routine RewardsScreen::OnScreenOpen() {
  isOpen = true;
  UI::Header::SetCashAndGoldButtonsActive(false);  // a visit to the store would restart the case opening
  if (const auto colors = ColorGradeManager::Instance()) colors->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_garage);
  OpponentData::DestroyOpponentAvatarTextures();
  Timers::GameTimeScaleBackToOriginal();
  object->Get<UIModuleGroup>()->CloseAllModules(Transition::Instant);
  Data_Common::Tracking().Screen_Reward()->LogScreen();
  co_await UIScreenBase::OnScreenOpen();
  if (!caseAnimation) caseAnimation = CaseAnimation::Create();
  caseOpeningModule->SetCaseAnimation(caseAnimation);
  slotCaseModule->SetCaseAnimation(caseAnimation);
  levelUpModule->SetCaseAnimation(caseAnimation);
  hasBegun = false;
  StartRoutine(BeginWhenVisible());
}

// A case drops in, which the loading screen would hide. So cases wait until it has gone. A level-up fades in from black by itself.
Routine RewardsScreen::BeginWhenVisible() {
  const auto isCaseNext = [] {
    const RewardKind next = NextReward();
    return next != RewardKind::Level && next != RewardKind::Nothing;
  };
  while (isCaseNext() && UIScreenManager::Transitioning()) co_await NextFrame();
  hasBegun = true;
  ProcessPendingRewards();
}

void RewardsScreen::OnRewardAdded() {
  if (hasBegun) ProcessPendingRewards();  // otherwise BeginWhenVisible will process the reward
}

Routine RewardsScreen::OnScreenClose() {
  const Row<DGameMode> mode = Progress().currentGameMode;
  if (mode && Progress().currentRace) mode->ClearCurrentRaceData(Progress().currentRace);
  if (caseAnimation) caseAnimation->object->Destroy();
  isOpen = false;
  UI::Header::SetCashAndGoldButtonsActive(true);
  co_await UIScreenBase::OnScreenClose();
  Cases().ClearGeneratedCase();
}

void RewardsScreen::EachFrame() {
  UIScreenBase::EachFrame();
  if (caseAnimation) caseAnimation->ShowIn(caseImage);
}

// ---- one reward after another. The module that shows a reward calls HandleNextButton when the player has seen it.

RewardsScreen::RewardKind RewardsScreen::NextReward() {
  const PendingRewards& pending = PendingRewards::Current;
  if (pending.rewards && pending.rewards->TotalCount() > 0) return RewardKind::OpenedCase;
  if (Storage::User().IsLevelUpPending()) return RewardKind::Level;
  if (Cases().AreAnyInstantCasesPending()) return RewardKind::InstantCase;
  return pending.raceCase ? RewardKind::RaceCase : RewardKind::Nothing;
}

void RewardsScreen::ProcessPendingRewards() {
  switch (NextReward()) {
    case RewardKind::OpenedCase: return SendRewardDataToModule();
    case RewardKind::Level: return levelUpModule->SetVisible(true, Transition::Animated);
    case RewardKind::InstantCase: return ShowInstantCase();
    case RewardKind::RaceCase: return ShowRaceCase();
    case RewardKind::Nothing: return GoToScreen();
  }
}

void RewardsScreen::ShowInstantCase() {
  const Shared<PendingCase> pending = Cases().GetNextPendingInstantCase();
  Cases().RemovePendingInstantCase(pending);  // the device still stores the case, until the server has opened it
  slotCaseModule->SetCaseData(pending);
  slotCaseModule->SetVisible(true, Transition::Animated);
}

void RewardsScreen::ShowRaceCase() {
  slotCaseModule->SetCaseData(PendingRewards::Current.raceCase);
  slotCaseModule->SetVisible(true, Transition::Animated);
}

// Also called by SlotCaseModule, without a check whether there are any rewards.
void RewardsScreen::SendRewardDataToModule() {
  const Rewards rewards = PendingRewards::Current.rewards;
  if (!rewards) {
    LogInfo("SendRewardDataToModule::rewardData == null silently abort");
    Cases().ClearGeneratedCase();
    HideFlags::RequestSection("hideCases");  // the next start asks the server which cases there are
    return GoToScreen();
  }
  caseOpeningModule->SetData(rewards, PendingRewards::Current.bonus);
  caseOpeningModule->SetVisible(true, Transition::Animated);

  unconfirmedRewards = rewards;
  if (PendingRewards::Current.sendToServer) SendRewards(rewards);
  else SendStatisticsAndMissions(rewards);
}

void RewardsScreen::HandleNextButton() {
  if (!unconfirmedRewards) return ProcessPendingRewards();
  tryingToContinue = true;
  UI::Spinner::Show();
}

void RewardsScreen::HandleBackButton() {
  if (caseOpeningModule->IsVisibleAndNotTransitioning() && !caseOpeningModule->ShowsLastCard()) caseOpeningModule->OnButtonClick();
}

void RewardsScreen::Track(const std::vector<std::string>& pressed) {
  Data_Common::Tracking().Event_Reward()->LogEvent({.action = {"Press"}, .label = pressed});
}

// ---- telling the server what the player has won

// In high stakes, the winner gets either the opponent's car, if the cars were staked (highStakesSlips), or the staked cash.
static bool HasWonHighStakes() {
  const Row<DGameMode> mode = Progress().currentGameMode;
  return mode && mode->GameMode() == eGameMode::HighStakes && LevelGoalCheck::DidWinRace();
}
static bool HasWonOpponentsCar() { return HasWonHighStakes() && Progress().highStakesSlips; }
static bool HasWonStakedCash() { return HasWonHighStakes() && !Progress().highStakesSlips; }

void RewardsScreen::SendRewards(const Rewards& rewards) {
  // The staked cash was already paid with the race result. So it isn't sent to the server again, but the player still sees it.
  if (HasWonStakedCash()) rewards->RemoveReward(Data_Common::CurrencyRewards().Cash(), /*removeFromAllRewards=*/false);
  const auto onSent = To(this, [this, rewards](Row<DServerCall>, int) { SendStatisticsAndMissions(rewards); });
  Storage::User().InventoryData().SendRewardsToServer(*rewards, onSent);
}

void RewardsScreen::SendStatisticsAndMissions(const Rewards& rewards) {
  Progress().SendMiscDataIfRequired(To(this, [this, rewards](Row<DServerCall>, int) { OnAllSent(rewards); }));
}

void RewardsScreen::OnAllSent(const Rewards& rewards) {
  RegisterNewCars(rewards->NewCars());
  if (IsDestroyed() || unconfirmedRewards != rewards) return;  // newer rewards have been sent meanwhile
  unconfirmedRewards = nullptr;
  if (!tryingToContinue) return;
  tryingToContinue = false;
  UI::Spinner::Hide();
  ProcessPendingRewards();
}

// The rarest car is revealed last.
void RewardsScreen::RegisterNewCars(std::vector<Row<DCar>> cars) {
  std::ranges::stable_sort(cars, {}, [](Row<DCar> car) { return car->rarity; });
  for (const Row<DCar> car : cars) {
    const auto ownedCar = Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include);
    if (ownedCar) CarRevealModule::RegisterRevealCar(ownedCar);
    else CarRevealModule::RegisterRevealCar(car);
  }
}

// ---- leaving

// Opens the first screen that applies.
void RewardsScreen::GoToScreen() {
  PendingRewards::Current.raceCase = nullptr;
  // The screen that reveals new cars opens the next screen itself.
  if (CarRevealModule::HasCarsToReveal()) return CarRevealScreen::OpenCarReveal({.recordScreenHistory = false});

  LoadingScreen::HideLoaderOnNextScreenTransition(false);
  // After a start-up bonus, another bonus or a tutorial may follow.
  if (UIScreenManager::LastScreen() == UIScreenType::UserStart)
    return UIScreenManager::SwitchScreen(UIScreenType::UserStart, {.forceIfTransitioning = true, .recordScreenHistory = false});
  if (HasWonOpponentsCar()) {
    CarRevealModule::RegisterRevealCar(Progress().highStakesOpponentCar);
    return CarRevealScreen::OpenCarReveal({.recordScreenHistory = false});
  }

  if (const auto event = Progress().GetSpecialEventClaimedCase()) return GoToHomeTab({MainNavModules::Events, event->GameMode()});
  const UserStoreData& store = Storage::User().StoreData();
  if (store.CanShowNewOffers()) return GoToHomeTab({MainNavModules::Store, store.GetNewOffer()});
  GoToTarget();
}

void RewardsScreen::GoToHomeTab(const HomeHistoryTag& tab) {
  UIScreenManager::SwitchScreen(
      UIScreenType::Home, {.forceIfTransitioning = true, .recordScreenHistory = false, .customHistoryTag = tab});
}

// Opens the screen that was requested together with the rewards, or returns to the previous one.
void RewardsScreen::GoToTarget() {
  constexpr UIScreenType screensWithoutReturn[] = {
      UIScreenType::None, UIScreenType::UserStart, UIScreenType::Game, UIScreenType::GameEnd};
  UIScreenType target = std::exchange(PendingRewards::Current.target, UIScreenType::None);
  if (target == UIScreenType::None && std::ranges::count(screensWithoutReturn, UIScreenManager::LastScreen()))
    target = UIScreenType::Home;
  if (target == UIScreenType::None) UIScreenManager::SwitchToPreviousScreen({.forceIfTransitioning = true});
  else UIScreenManager::SwitchScreen(target, {.forceIfTransitioning = true, .recordScreenHistory = false});
}
