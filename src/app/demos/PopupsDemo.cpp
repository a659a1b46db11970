// Popups and widgets that the game doesn't show yet:
//   ./play --demo popups:versus        one of them; the table `samples` lists their names
//   ./play --demo popups:versus:de     the same in German
#include "app/demos/Demo.h"
#include "app/demos/DemoInterface.h"
#include "engine/core/Core.h"
#include "engine/core/Split.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Template.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/series/Series.h"
#include "game/data/sheets/ui/Copy/Misc.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/framework/UnhandledErrorMessage.h"
#include "ui/account/PrivacyPopups.h"
#include "ui/results/BaseRewardableManager.h"
#include "ui/unreleased/CaseInfoPopup.h"
#include "ui/unreleased/LeaderboardEntryChallengePanel.h"
#include "ui/unreleased/RacingForPinksPopup.h"
#include "ui/unreleased/SpecialEventReturnedPopup.h"
#include "ui/unreleased/UpgradeCardRarityBadge.h"
#include "ui/unreleased/VersusEnterPopup.h"
#include "ui/unreleased/VersusPopup.h"

using namespace engine;
using namespace UI::Popups;

namespace {

// ---- popups

// Adds versus races to the player's progress, as after a race that has brought 60 points and the second league.
Shared<VersusInfo> AddVersusInfo() {
  const auto versus = MakeShared<VersusInfo>(Data_Gameplay::Versus().Versus_4p());
  Progress().AddEventInfo(versus);
  versus->ParseServerData(Value::Map{{"league", "Versus_4p_League01"}, {"score", 780}, {"rank", 9}});
  versus->UpdateRaceEndVersusData(Value::Map{{"league", "Versus_4p_League02"}, {"change", 60}, {"score", 840}, {"rank", 4}});
  return versus;
}
void ShowVersus() { VersusPopup::ShowVersusPopup(Data_Gameplay::Versus().Versus_4p(), AddVersusInfo(), /*closed=*/{}); }
void ShowVersusInvitation() { VersusEnterPopup::ShowTournamentEnterPopup(AddVersusInfo(), /*closed=*/{}); }

// Offers a race whose winner gets the loser's car.
void ShowRaceForPinks() {
  const auto popup = UIPopupManager::CreatePopup<RacingForPinksPopup>(UIPopupType::RacingForPinks);
  popup->SetCallback(To<&RacingForPinksPopup::ClosePopup>(popup.Get()));
}

void ShowReturnedSeries() {
  const auto popup = SpecialEventReturnedPopup::ShowSpecialEventReturnedPopup(Data_Series::Series().Item(0), /*closed=*/{});
  popup->OnResetReturned(/*item=*/nullptr, ErrorCode::SUCCESS);  // the server's response, without which the popup can't close
}

void ShowCaseOfSeries() {
  CaseInfoPopup::ShowCaseInfoPopup(MakeShared<SpecialEventInfo>(Data_Series::Series().Item(0)), /*closed=*/{});
}

void ShowTermsNotice() { PrivacyTermsNoticePopup::ShowPrivacyTermsNoticePopup(/*closed=*/{}); }
void ShowUnderageShop() { PrivacyUnderageShopPopup::ShowPrivacyUnderageShopPopup(/*closed=*/{}); }

// ---- widgets

template <class Widget> Ref<Widget> MakeWidget(const std::string& path) {
  return Templates::Make(path, UIScreenManager::Instance()->Canvas()->object)->Get<Widget>();
}

void ShowErrorBanner() {
  MakeWidget<UnhandledErrorMessage>("widgets/UnhandledErrorMessage")
      ->SetError(/*error=*/904, "Timeout was reached", UICopy::Misc_UnhandledError());
}

// Shows a row of a leaderboard in which three drivers alternate.
void ShowAlternatingDrivers() {
  const auto row = MakeWidget<LeaderboardEntryChallengePanel>("events/board-row-turning");
  row->rect.SetPlace({.size = {980, 84}});  // in the middle of the screen
  int rank = 0;
  for (const char* name : {"NightOwl_88", "Mara", "Yuki"}) {
    ++rank;
    const auto driver = MakeShared<OpponentLeaderboardData>(
        /*userID=*/rank, name, /*countryCode=*/"de", /*avatarURL=*/"", /*avatarID=*/rank);
    driver->UpdateRank(rank);
    driver->UpdateScore(90'000 / rank);
    row->AddAdditionalPlayerData(driver);
  }
  row->StartTopPlayersRotation(/*isTakedown=*/true);
}

// Shows a row of rewards, and below it the rarity of the car among them.
void ShowRewards() {
  const Row<DCar> car = Data_Cars::car().gtx();
  constexpr int carCards = 3;

  const auto row = MakeWidget<UI::RewardableRow>("widgets/reward-row");
  row->SetupRewards(
      {Data_Common::CurrencyRewards().Cash(), Data_Common::CurrencyRewards().Gold(), car}, /*newAmounts=*/{12500, 40, carCards});

  const auto badge = MakeWidget<UpgradeCardRarityBadge>("widgets/upgrade-rarity");
  badge->rect.SetAnchoredPosition({0, -180});
  badge->Bind(car, carCards);
  badge->Reveal();
}

// ---- the demo

struct Sample {
  std::string_view name;
  void (*show)();
};
constexpr Sample samples[] = {
    {"case", &ShowCaseOfSeries},
    {"versus", &ShowVersus},
    {"enter", &ShowVersusInvitation},
    {"pinks", &ShowRaceForPinks},
    {"returned", &ShowReturnedSeries},
    {"notice", &ShowTermsNotice},
    {"shop", &ShowUnderageShop},
    {"error", &ShowErrorBanner},
    {"row", &ShowAlternatingDrivers},
    {"rewards", &ShowRewards},
};

const Sample& FindSample(const std::string& name) {
  const auto* const found = std::ranges::find(samples, name, &Sample::name);
  if (found != std::end(samples)) return *found;
  std::string names;
  for (const Sample& sample : samples) names += " " + std::string(sample.name);
  throw std::invalid_argument("unknown popup \"" + name + "\"; these exist:" + names);
}

PictureAfter Begin(const std::string& choice) {
  const std::vector<std::string> parts = Split(choice, ':');
  const Sample& sample = parts[0].empty() ? samples[0] : FindSample(parts[0]);
  if (parts.size() > 1 && !SetLanguage(parts[1])) throw std::invalid_argument("unknown language: " + parts[1]);
  MakeInterfaceWithBackdrop();
  sample.show();
  return PictureAfter{4};
}

const Demo demo("popups", "popups that the game doesn't open yet; popups:versus:de chooses one, in German", &Begin);

}  // namespace
