// Popups and widgets that the game rarely or never shows: ./play --demo popups:versus. The table `popups` lists their names.
#include "app/demos/Demo.h"
#include "app/demos/DemoInterface.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Core.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Template.h"
#include "game/data/DCopy.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/series/Series.h"
#include "game/data/sheets/ui/Copy/Misc.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UnhandledErrorMessage.h"
#include "ui/account/PrivacyPopups.h"
#include "ui/cases/UpgradeCardRarityBadge.h"
#include "ui/results/BaseRewardableManager.h"
#include "ui/unreleased/CaseInfoPopup.h"
#include "ui/unreleased/LeaderboardEntryChallengePanel.h"
#include "ui/unreleased/RacingForPinksPopup.h"
#include "ui/unreleased/SpecialEventReturnedPopup.h"
#include "ui/unreleased/VersusEnterPopup.h"
#include "ui/unreleased/VersusPopup.h"

using namespace engine;
using namespace UI::Popups;

namespace {

// Returns the standing of a player whose last race has brought 60 points, and with them the second league.
Shared<VersusInfo> MakeStanding() {
  const auto standing = MakeShared<VersusInfo>(Data_Gameplay::Versus().Versus_4p());
  Storage::User().ProgressData().AddEventInfo(standing);
  standing->ParseServerData(Value::Map{{"league", "Versus_4p_League01"}, {"score", 780}, {"rank", 9}});
  standing->UpdateRaceEndVersusData(Value::Map{{"league", "Versus_4p_League02"}, {"change", 60}, {"score", 840}, {"rank", 4}});
  return standing;
}

// The offer of a race whose winner gets the loser's car.
void ShowPinks() {
  const auto popup = UIPopupManager::CreatePopup<RacingForPinksPopup>(UIPopupType::RacingForPinks);
  popup->SetCallback({popup.Get(), [popup] { popup->ClosePopup(); }});
}

// Announces the return of a series. The popup can only be closed after the server's answer, so this passes an answer to it.
void ShowReturnedSeries() {
  const auto popup = SpecialEventReturnedPopup::ShowSpecialEventReturnedPopup(Data_Series::Series().Item(0), /*closed=*/{});
  popup->OnResetReturned(/*item=*/nullptr, ErrorCode::SUCCESS);
}

void ShowErrorBanner() {
  Templates::Make("widgets/UnhandledErrorMessage", CanvasOf(*UIPopupManager::Instance()->object->FindDescendant("Canvas"))->object)
      ->Get<UnhandledErrorMessage>()
      ->SetError(904, "Timeout was reached", UICopy::Misc_UnhandledError());
}

// Shows a row of a leaderboard in which three drivers alternate.
void ShowTurningRow() {
  const auto row = Templates::Make("events/board-row-turning", UIPopupManager::Instance()->object->FindDescendant("Canvas"))
                       ->Get<LeaderboardEntryChallengePanel>();
  row->rect.SetPlace({.size = {980, 84}});  // in the middle of the screen
  int rank = 0;
  for (const char* name : {"NightOwl_88", "Mara", "Yuki"}) {
    ++rank;
    const auto driver = MakeShared<OpponentLeaderboardData>(
        /*userID=*/rank, name, /*countryCode=*/"de", /*avatarUrl=*/"", /*avatarIndex=*/rank);
    driver->UpdateRank(rank);
    driver->UpdateScore(90'000 / rank);
    row->AddAdditionalPlayerData(driver);
  }
  row->StartTopPlayersRotation(/*isTakedown=*/true);
}

// Shows a row of possible rewards, and the rarity of one of them.
void ShowRewards() {
  const Ref<SceneObject> canvas = UIPopupManager::Instance()->object->FindDescendant("Canvas");
  const Row<DCar> car = Data_Cars::car().Item("gtx").Get();
  Templates::Make("widgets/reward-row", canvas)
      ->Get<UI::RewardableRow>()
      ->SetupRewards({Data_Common::CurrencyRewards().Cash(), Data_Common::CurrencyRewards().Gold(), car}, {12500, 40, 3});
  const auto badge = Templates::Make("widgets/upgrade-rarity", canvas)->Get<UpgradeCardRarityBadge>();
  badge->rect.SetAnchoredPosition({0, -180});
  badge->Bind(car, /*amount=*/3);
  badge->Reveal();
}

// Shows the case of a series' first chapter.
void ShowCaseInfo() {
  CaseInfoPopup::ShowCaseInfoPopup(MakeShared<SpecialEventInfo>(Data_Series::Series().Item(0)), /*closed=*/{});
}

void ShowVersus() { VersusPopup::ShowVersusPopup(Data_Gameplay::Versus().Versus_4p(), MakeStanding(), /*closed=*/{}); }
void ShowVersusEntry() { VersusEnterPopup::ShowTournamentEnterPopup(MakeStanding(), /*closed=*/{}); }
void ShowTermsNotice() { PrivacyTermsNoticePopup::ShowPrivacyTermsNoticePopup(/*closed=*/{}); }
void ShowUnderageShop() { PrivacyUnderageShopPopup::ShowPrivacyUnderageShopPopup(/*closed=*/{}); }

constexpr std::pair<std::string_view, void (*)()> popups[] = {
    {"case", &ShowCaseInfo},
    {"versus", &ShowVersus},
    {"enter", &ShowVersusEntry},
    {"pinks", &ShowPinks},
    {"returned", &ShowReturnedSeries},
    {"notice", &ShowTermsNotice},
    {"shop", &ShowUnderageShop},
    {"error", &ShowErrorBanner},
    {"row", &ShowTurningRow},
    {"rewards", &ShowRewards},
};

PictureAfter Begin(const std::string& choice) {
  const std::vector<std::string> parts = Norv::Extensions::Split(choice, ':');
  if (parts.size() > 1 && !SetLanguage(parts[1])) throw std::invalid_argument("unknown language: " + parts[1]);
  MakeInterfaceWithBackdrop();
  for (auto& [name, show] : popups)
    if (parts[0] == name || parts[0].empty()) {  // without a name: the first popup
      show();
      return PictureAfter{4};
    }
  std::string names;
  for (auto& [name, show] : popups) names += " " + std::string(name);
  throw std::invalid_argument("unknown popup \"" + parts[0] + "\"; these exist:" + names);
}

const Demo demo("popups", "popups that are rarely seen in the game; popups:versus:de chooses one, in German", &Begin);

}  // namespace
