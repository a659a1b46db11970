// The cards of the leagues on the race tab, and the list of all leagues.
#include "game/data/sheets/cars/car.h"
#include "tests/ui/OwnCar.h"
#include "tests/ui/ServerRaces.h"
#include "tests/ui/versus/VersusPlayer.h"
#include "toolkit/widgets/ProgressBar.h"
#include "ui/cases/CaseInfoTooltip.h"
#include "ui/versus/RaceListVersusPagination.h"
#include "ui/versus/RaceListVersusPanel.h"
#include "ui/versus/VersusLeaguesPopup.h"
#include "ui/versus/VersusTierIcon.h"

using namespace engine;

namespace {

struct LeagueCards : VersusPlayer {};

TEST_F(LeagueCards, ButtonsOpenTheLeaderboardAndAllLeagues) {
  SetScore(100);
  const auto panel = CreatePanel();
  panel->Initialize();
  const Ref<SceneObject> card = panel->GetCurrentVersusLeagueItem()->object;
  const auto popupOpenedBy = [&](const char* button) {
    card->FindDescendant(button)->Get<KovraButton>()->onClick();
    world::Play(1);
    const UIPopupType opened = popups->CurrentPopup()->PopupType();
    UIPopupManager::CloseAllActivePopupsOfType(opened);
    world::Play(1);
    return opened;
  };
  EXPECT_EQ(popupOpenedBy("LeaderboardButton"), UIPopupType::Leaderboard);
  EXPECT_EQ(popupOpenedBy("TierButton"), UIPopupType::Versus_Leagues);
  EXPECT_EQ(popupOpenedBy("PerksButton"), UIPopupType::Versus_Leagues);
}

TEST_F(LeagueCards, BadgesOfLockedLeaguesKeepTheirOpacityAfterARotation) {
  SetScore(0);
  CreatePanel()->Initialize();
  const auto badgeOpacities = [&] {
    std::vector<float> all;
    for (auto& badge : list->All<VersusTierIcon>(Scope::Descendants))
      all.push_back(badge->object->FindDescendant("Icon")->Get<RawImage>()->Alpha());
    return all;
  };
  const auto before = badgeOpacities();
  EXPECT_GT(before.size(), 2u);
  for (const bool isPortrait : {false, true}) {
    SetPortrait(isPortrait);
    world::Play(1);
    EXPECT_EQ(badgeOpacities(), before);
  }
}

TEST_F(LeagueCards, CardsShowThePlayersLeague) {
  OwnCar(R"({"name": "civic"})");
  const int points = versus->leagues[1]->pointsToReach + 80;
  SetScore(points);
  const auto panel = CreatePanel();
  panel->Initialize();
  std::map<std::string, std::vector<std::string>> visibleParts;  // names of the visible parts of each card, by the card's league
  for (auto& card : list->All<UI::Home::RaceListVersusLeagueItem>(Scope::Descendants))
    for (const char* part : {"LeagueMastered", "RaceButton", "UnlockInfo", "CarImage"})
      if (card->object->FindDescendant(part)->IsActive()) visibleParts[TextOf(card->object, "LeagueIndex")].push_back(part);
  EXPECT_THAT(visibleParts["League 01"], testing::ElementsAre("LeagueMastered"));
  EXPECT_THAT(visibleParts["League 02"], testing::ElementsAre("RaceButton", "CarImage"));
  EXPECT_THAT(visibleParts["League 03"], testing::ElementsAre("UnlockInfo"));
  EXPECT_EQ(panel->GetCurrentVersusLeagueItem()->object->FindDescendant("RespectProgress")->Get<ProgressBar>()->GetValue(),
      float(points));
}

// Names, points and bonuses are those of VersusLeagues.tsv.
TEST_F(LeagueCards, CardsShowRequirementsAndRewards) {
  const Row<DVersusLeague> withPrize = versus->leagues[1], current = versus->leagues[2], best = versus->leagues[4];
  SetScore(current->pointsToReach + 80, {{"pendingPrizeLeague", withPrize->id}, {"bestLeague", best->id}});
  CreatePanel()->Initialize();
  std::map<std::string, std::vector<std::string>> cards;
  for (auto& card : list->All<UI::Home::RaceListVersusLeagueItem>(Scope::Descendants))
    cards[TextOf(card->object, "LeagueIndex")] = Texts(card->object);
  const std::string reward = "<color=#FFD902>Reward</color>\nVersus League";
  EXPECT_THAT(cards["League 01"], testing::IsSupersetOf({"Qualifier", "League mastered", "800+", "+0<sup>%</sup>"}));
  EXPECT_THAT(cards["League 02"], testing::IsSupersetOf({"Newcomer", "1,600+", reward.c_str(), "+10<sup>%</sup>", "Claim"}));
  EXPECT_THAT(cards["League 03"], testing::IsSupersetOf({"Rookie", "1,680", "3,000+", "Race"}));
  EXPECT_THAT(cards["League 04"], testing::IsSupersetOf({"Prospect", "Unlocks at 3,000+", "+30<sup>%</sup>"}));
  EXPECT_THAT(cards["League 05"], testing::IsSupersetOf({"Contender", "Unlocks at 6,000+", "+40<sup>%</sup>"}));
  for (const char* league : {"League 04", "League 05"})
    EXPECT_THAT(cards[league], testing::Not(testing::Contains(reward))) << league << " was reached before";
  EXPECT_THAT(cards["League 06"], testing::IsSupersetOf({"Challenger", "Unlocks at 10,000+", reward.c_str()}));
}

TEST_F(LeagueCards, DotsShowThePlayersLeague) {
  SetScore(versus->leagues[1]->pointsToReach);
  CreatePanel()->Initialize();
  std::string dots;
  for (auto& dot : list->All<UI::Home::RaceListVersusPaginationDot>(Scope::Descendants)) {
    const Color color = dot->object->FindDescendant("CommonBackground")->Get<Image>()->GetColor();
    if (dot->object->FindDescendant("LeagueContainer")->IsActive()) dots += "here ";
    else dots += color.b > color.r ? "blue " : "grey ";
  }
  EXPECT_THAT(dots, testing::StartsWith("blue here grey grey "));
}

TEST_F(LeagueCards, CardsCanBeSwipedOnceTheRevealHasEnded) {
  SetScore(0);
  const auto panel = CreatePanel();
  panel->Initialize();
  world::Play(1);
  // Swipes to the left over the card.
  const auto swipeToNextLeague = [] {
    constexpr float startX = 900, endX = 200, y = 1300;  // pixels
    Input::TouchDown(0, {startX, y});
    for (float x = startX; x > endX; x -= 70) {
      Input::TouchMove(0, {x, y});
      world::Frames();
    }
    Input::TouchUp(0);
  };
  panel->PlayUnlockReveal();
  swipeToNextLeague();
  constexpr double revealTime = 2.2;  // s
  world::Play(revealTime);
  EXPECT_EQ(TextOf(panel->GetCurrentVersusLeagueItem()->object, "LeagueIndex"), "League 01") << "the swipe was too early";
  EXPECT_FALSE(panel->object->FindDescendant("Reveal")->IsActive());
  swipeToNextLeague();
  world::Play(1);
  EXPECT_EQ(TextOf(panel->GetCurrentVersusLeagueItem()->object, "LeagueIndex"), "League 02");
}

// ---- prizes

TEST_F(LeagueCards, APrizeCanBeClaimedOnTheCardOfItsLeague) {
  SetScore(versus->leagues[2]->pointsToReach, {{"pendingPrizeLeague", versus->leagues[1]->id}});
  CreatePanel()->Initialize();
  std::string claimableLeagues;
  for (auto& card : list->All<UI::Home::RaceListVersusLeagueItem>(Scope::Descendants))
    claimableLeagues += card->object->FindDescendant("ClaimButton")->IsActive() ? TextOf(card->object, "LeagueIndex") : "";
  EXPECT_EQ(claimableLeagues, "League 02");
}

// A player who has won enough versus races to reach the second league.
struct PromotedPlayer : VersusPlayer {
  PromotedPlayer() {
    constexpr int races = 8;  // 8 victories of 100 points each reach the second league, which begins at 800 points
    SignIn();
    auto& calls = Data_Common::ServerCalls();
    const std::string car = AddCar("civic", /*performanceIndex=*/325);
    for (int i = 0; i < races; ++i) {
      const Value found = AnswerTo(calls.raceGetOpponents_Versus(), {"Race", versus->id, car});
      AnswerTo(calls.raceStart_Versus(), {found["raceID"], car, /*raceLevel=*/"L", /*opponents=*/nullptr, /*pointsIndex=*/1});
      versus->GetInfo()->ParseServerData(AnswerTo(calls.raceEnd(), WonRace(found["raceID"]))["versus"]);
    }
    ShowCards();
  }
  void ShowCards() {
    CreatePanel()->Initialize();
    world::Play(1);
  }
  Ref<KovraButton> ClaimButton() const {  // null if there is no prize to claim
    for (auto& card : list->All<UI::Home::RaceListVersusLeagueItem>(Scope::Descendants)) {
      const Ref<SceneObject> button = card->object->FindDescendant("ClaimButton");
      if (button->IsActive()) return button->Get<KovraButton>();
    }
    return nullptr;
  }
};

TEST_F(PromotedPlayer, CanClaimThePrizeOfALeagueOnce) {
  ASSERT_TRUE(ClaimButton());
  ClaimButton()->onClick();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  list->Destroy();
  ShowCards();
  EXPECT_FALSE(ClaimButton());
  const auto panel = list->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants, Inactive::Include);
  EXPECT_TRUE(panel->GetCurrentVersusLeagueItem()->RaceButton()->object->IsActive()) << "the card doesn't show the player's league";
}

TEST_F(PromotedPlayer, CanClaimAPrizeAfterAFailure) {
  BlockServerCalls();
  ClaimButton()->onClick();
  EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  UIPopupManager::CloseAllActivePopups();
  AllowServerCalls();
  ASSERT_TRUE(ClaimButton());
  ClaimButton()->onClick();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
}

// ---- the list of all leagues

TEST_F(LeagueCards, TheLeagueListShowsThePointsForEachPosition) {
  SetScore(versus->leagues[1]->pointsToReach);
  const auto popup = UI::Popups::VersusLeaguesPopup::Open(versus, info);
  const auto leagues = popup->object->All<UI::Popups::VersusLeagueItem>(Scope::Descendants);
  std::string states;
  for (auto& league : leagues) {
    if (league->object->FindDescendant("CurrentLeagueElements")->IsActive()) states += "here ";
    else states += league->object->FindDescendant("LockedLeagueElements")->IsActive() ? "ahead " : "behind ";
  }
  EXPECT_THAT(states, testing::StartsWith("behind here ahead ahead "));
  std::vector<int> points;
  for (auto& place : leagues[1]->object->All<UI::Popups::VersusLeagueItemPrizeRow>(Scope::Descendants))
    points.push_back(std::stoi(TextOf(place->object, "PointsLabel")));
  EXPECT_EQ(points, versus->leagues[1]->pointsPerPosition);
  const RectTransform& container = RectOf(*popup->object->FindDescendant("Container"));
  const RectTransform& last = leagues.back()->rect;
  EXPECT_GE(container.Height(), last.Height() - last.AnchoredPosition().y) << "the list can't be scrolled to its end";
}

TEST_F(LeagueCards, CasesInTheLeagueListShowTheirContents) {
  SetScore(0);
  const auto popup = UI::Popups::VersusLeaguesPopup::Open(versus, info);
  world::Play(1);
  const auto places = popup->object->All<UI::Popups::VersusLeagueItemPrizeRow>(Scope::Descendants);
  const int placesPerLeague = int(versus->leagues[0]->pointsPerPosition.size());
  for (const float seconds : {.1f, 1.f})               // short and long touches
    for (const int place : {0, placesPerLeague, 0}) {  // the winners' cases of two leagues, and the first one again
      const RectTransform& picture = RectOf(*places[size_t(place)]->object->FindDescendant("CaseButton"));
      Input::TouchDown(0, picture.ToScreen()(picture.Rect().Center()));
      world::Play(seconds);
      Input::TouchUp(0);
      world::Play(.5);
      const auto tooltip = SceneObject::FindInScenes<UI::CaseInfoTooltip>();
      ASSERT_TRUE(tooltip) << place << " after " << seconds << " s";
      EXPECT_TRUE(tooltip->object->IsActive()) << place << " after " << seconds << " s";
    }
}

TEST_F(LeagueCards, DraggingTheLeagueListStopsItsInitialScroll) {
  SetScore(versus->leagues[4]->pointsToReach);
  const auto popup = UI::Popups::VersusLeaguesPopup::Open(versus, info);
  const RectTransform& container = RectOf(*popup->object->FindDescendant("Container"));
  const float before = container.AnchoredPosition().y;
  world::Play(.8);
  EXPECT_GT(container.AnchoredPosition().y, before + 50) << "the list doesn't scroll to the player's league";
  Input::TouchDown(0, {540, 900});
  for (float y = 900; y < 1100; y += 20) {
    Input::TouchMove(0, {540, y});
    world::Frames();
  }
  const float held = container.AnchoredPosition().y;
  world::Play(.5);
  EXPECT_NEAR(container.AnchoredPosition().y, held, 1);
  Input::TouchUp(0);
}

}  // namespace
