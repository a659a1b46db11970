// The cards of the leagues on the race tab. LeagueListTest.cpp tests the popup that lists all leagues.
#include "game/data/sheets/cars/car.h"
#include "tests/ui/OwnCar.h"
#include "tests/ui/ServerRaces.h"
#include "tests/ui/versus/VersusPlayer.h"
#include "toolkit/widgets/ProgressBar.h"
#include "ui/versus/RaceListVersusPagination.h"
#include "ui/versus/RaceListVersusPanel.h"
#include "ui/versus/VersusTierIcon.h"

using namespace engine;

namespace {

// Cards are found by the text of their headings, not by their position. Cards() and ClaimButton()
// search in the list, so a test has to create and initialize a panel before it calls them.
struct LeagueCards : VersusPlayer {
  static std::string HeadingOf(UI::Home::RaceListVersusLeagueItem& card) { return TextOf(card.object, "LeagueIndex"); }

  // Returns the cards by their headings: "League 01", "League 02" and so on.
  std::map<std::string, Ref<SceneObject>> Cards() const {
    std::map<std::string, Ref<SceneObject>> cards;
    // The heading is the key, so of two cards with the same heading only the later one would
    // remain.
    for (auto& card : list->All<UI::Home::RaceListVersusLeagueItem>(Scope::Descendants)) cards[HeadingOf(*card)] = card->object;
    return cards;
  }

  // Returns the claim button that is visible; null if there is no prize to claim.
  Ref<KovraButton> ClaimButton() const {
    // The map is sorted by heading, so if several prizes could be claimed, this would return the
    // button of the lowest league.
    for (auto& [heading, card] : Cards()) {
      // Each card is expected to have this button, with or without a prize. Only its active state
      // tells whether there is something to claim.
      const Ref<SceneObject> button = card->FindDescendant("ClaimButton");
      if (button->IsActive()) return button->Get<KovraButton>();
    }
    return nullptr;
  }
};

// ---- contents

TEST_F(LeagueCards, ShowOtherPartsBelowAndAboveThePlayersLeague) {
  OwnCar(R"({"name": "civic"})");
  // Exactly the required points already count as the second league, which makes the first one
  // completed and the third one locked.
  SetScore(League(2)->pointsToReach);
  CreatePanel()->Initialize();
  const auto visibleParts = [cards = Cards()](const char* heading) {
    std::vector<std::string> parts;
    for (const char* part : {"LeagueMastered", "RaceButton", "CarImage", "UnlockInfo"})
      if (cards.at(heading)->FindDescendant(part)->IsActive()) parts.push_back(part);
    return parts;
  };
  EXPECT_THAT(visibleParts("League 01"), testing::ElementsAre("LeagueMastered"));
  EXPECT_THAT(visibleParts("League 02"), testing::ElementsAre("RaceButton", "CarImage"));
  EXPECT_THAT(visibleParts("League 03"), testing::ElementsAre("UnlockInfo"));
}

TEST_F(LeagueCards, ThePlayersCardHasABarOfThePoints) {
  // The bar has to show the whole score: with a limit of 800 that is 880, not the 80 points gained
  // within the league.
  const int points = League(2)->pointsToReach + 80;
  SetScore(points);
  CreatePanel()->Initialize();
  EXPECT_EQ(Cards().at("League 02")->FindDescendant("RespectProgress")->Get<ProgressBar>()->GetValue(), float(points));
}

// The expected names, points and bonuses are those of VersusLeagues.tsv.
TEST_F(LeagueCards, ShowNamesPointsAndBonuses) {
  // 1,680 lies between the limits 1,600 and 3,000, so leagues 1 and 2 are mastered while 4 and 5
  // are locked. A mastered card names the points at which the next league begins, a locked card
  // those at which its own begins.
  SetScore(1680);  // in the third league
  CreatePanel()->Initialize();
  const auto textsOf = [cards = Cards()](const char* heading) { return Texts(cards.at(heading)); };
  EXPECT_THAT(textsOf("League 01"), testing::IsSupersetOf({"Qualifier", "League mastered", "800+", "+0<sup>%</sup>"}));
  EXPECT_THAT(textsOf("League 02"), testing::IsSupersetOf({"Newcomer", "League mastered", "1,600+", "+10<sup>%</sup>"}));
  EXPECT_THAT(textsOf("League 03"), testing::IsSupersetOf({"Rookie", "1,680", "3,000+", "Race"}));
  EXPECT_THAT(textsOf("League 04"), testing::IsSupersetOf({"Prospect", "Unlocks at 3,000+", "+30<sup>%</sup>"}));
  EXPECT_THAT(textsOf("League 05"), testing::IsSupersetOf({"Contender", "Unlocks at 6,000+", "+40<sup>%</sup>"}));
}

TEST_F(LeagueCards, BadgesOfLockedLeaguesKeepTheirOpacityAfterARotation) {
  SetScore(0);
  CreatePanel()->Initialize();
  const auto badgeOpacities = [&] {
    std::vector<float> opacities;
    for (auto& badge : list->All<VersusTierIcon>(Scope::Descendants))
      opacities.push_back(badge->object->FindDescendant("Icon")->Get<RawImage>()->Alpha());
    return opacities;
  };
  const std::vector<float> before = badgeOpacities();
  // If all badges were opaque from the start, the comparison below would pass even if a rotation
  // reset each opacity to 1.
  EXPECT_THAT(before, testing::Contains(testing::Lt(1))) << "no badge looks locked";
  for (const bool isPortrait : {false, true}) {
    SetPortrait(isPortrait);
    world::Play(1);
    EXPECT_EQ(badgeOpacities(), before);
  }
}

TEST_F(LeagueCards, DotsShowWhichLeaguesAreCompleted) {
  SetScore(League(2)->pointsToReach);
  CreatePanel()->Initialize();
  std::string states;
  for (auto& dot : list->All<UI::Home::RaceListVersusPaginationDot>(Scope::Descendants)) {
    const Color color = dot->object->FindDescendant("CommonBackground")->Get<Image>()->GetColor();
    // Comparing two channels keeps the test independent of the exact shade. The colour matters
    // only for dots that aren't the current one.
    const bool isBlue = color.b > color.r;
    if (dot->object->FindDescendant("LeagueContainer")->IsActive()) states += "current ";
    else states += isBlue ? "completed " : "locked ";
  }
  // Only the first four dots are compared, so leagues added at the end don't break the test.
  EXPECT_THAT(states, testing::StartsWith("completed current locked locked "));
}

// ---- use

TEST_F(LeagueCards, ButtonsOpenTheLeaderboardAndAllLeagues) {
  SetScore(0);
  CreatePanel()->Initialize();
  const Ref<SceneObject> card = Cards().at("League 01");
  for (const auto& [button, popup] : {
           std::pair("LeaderboardButton", UIPopupType::Leaderboard),
           {"TierButton", UIPopupType::Versus_Leagues},
           {"PerksButton", UIPopupType::Versus_Leagues},
       }) {
    card->FindDescendant(button)->Get<KovraButton>()->onClick();
    world::Play(1);
    EXPECT_TRUE(popups->IsPopupOpen(popup)) << button;
    // Two of the buttons open the same type of popup. If it stayed open after the first of them,
    // the check of the second would pass even if that button did nothing.
    CloseAllPopups();
  }
}

// The reveal is an animation for players who have just unlocked versus races.
TEST_F(LeagueCards, CannotBeSwipedDuringTheReveal) {
  SetScore(0);
  const auto panel = CreatePanel();
  panel->Initialize();
  world::Play(1);
  const auto swipeToNextCard = [] {
    constexpr float startX = 900, endX = 200, step = 70;  // pixels
    constexpr float y = 1300;                             // a height at which the cards are
    Input::TouchDown(0, {startX, y});
    // The finger is moved ten times, from 900 down to 270, because the loop ends before it uses
    // 200. It thus travels 630 pixels, with time for the panel to react after each move.
    for (float x = startX; x > endX; x -= step) {
      Input::TouchMove(0, {x, y});
      world::Frames();
    }
    Input::TouchUp(0);
  };

  panel->PlayUnlockReveal();
  swipeToNextCard();
  world::Play(2);  // until the reveal has ended
  EXPECT_EQ(HeadingOf(*panel->GetCurrentVersusLeagueItem()), "League 01");
  EXPECT_FALSE(panel->object->FindDescendant("Reveal")->IsActive());

  // The same gesture has to work now, which shows that the first one failed because of the reveal
  // and not because it was too short or missed the cards.
  swipeToNextCard();
  world::Play(1);
  EXPECT_EQ(HeadingOf(*panel->GetCurrentVersusLeagueItem()), "League 02") << "the cards can't be swiped after the reveal";
}

// ---- prizes

// Only the card of the best league that the player has reached tells that its prize was won.
TEST_F(LeagueCards, OfferThePrizesOfHigherLeaguesExceptTheBest) {
  // The score belongs to league 3 although the best league is 5, as after relegations. This covers
  // a league that was reached before (4), the best one (5) and one that was never reached (6).
  SetScore(League(3)->pointsToReach, {{"bestLeague", League(5)->id}});
  CreatePanel()->Initialize();
  const auto textsOf = [cards = Cards()](const char* heading) { return Texts(cards.at(heading)); };
  const std::string prize = "<color=#FFD902>Reward</color>\nVersus League";
  EXPECT_THAT(textsOf("League 04"), testing::Contains(prize));
  EXPECT_THAT(textsOf("League 05"), testing::Not(testing::Contains(prize)));
  EXPECT_THAT(textsOf("League 06"), testing::Contains(prize));
}

TEST_F(LeagueCards, APrizeCanBeClaimedOnTheCardOfItsLeague) {
  SetScore(League(3)->pointsToReach, {{"pendingPrizeLeague", League(2)->id}});
  CreatePanel()->Initialize();
  // All cards are checked, so a claim button that also appears on the card of another league fails
  // the test.
  for (const auto& [heading, card] : Cards())
    EXPECT_EQ(card->FindDescendant("ClaimButton")->IsActive(), heading == "League 02") << heading;
  EXPECT_THAT(Texts(Cards().at("League 02")), testing::Contains("<color=#FFD902>Reward</color>\nVersus League"));
}

// Test fixture: a player with enough victories in versus races for the second league.
struct PromotedPlayer : LeagueCards {
  // The victories go through the server calls, so points, league and prize come from the server's
  // answers and not from values that the test has set.
  PromotedPlayer() {
    SignIn();
    auto& calls = Data_Common::ServerCalls();
    const std::string car = AddCar("civic", /*performanceIndex=*/325);
    const int pointsForVictory = League(1)->pointsPerPosition[0];
    // The loop counts the points itself, on the assumption that each victory earns those of the
    // first position. If that were 100 points, eight races would reach a limit of 800.
    for (int points = 0; points < League(2)->pointsToReach; points += pointsForVictory) {
      // The answer contains the ID of the race, which both the start and the end of the race need.
      // The last answer then updates the info that the cards show.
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
};

TEST_F(PromotedPlayer, CanClaimThePrizeOfALeagueOnce) {
  ASSERT_TRUE(ClaimButton());
  ClaimButton()->onClick();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  // A new panel has to build its cards from the current state, so a missing button means that the
  // claim was recorded and not just that the old card had hidden its button.
  list->Destroy();
  ShowCards();
  EXPECT_FALSE(ClaimButton());
  EXPECT_TRUE(Cards().at("League 02")->FindDescendant("RaceButton")->IsActive()) << "the card doesn't show the player's league";
}

TEST_F(PromotedPlayer, CanClaimAPrizeAfterAFailure) {
  // The claim has to fail with a message and must not use up the prize. Once calls are allowed
  // again, the button has to be there still and lead to the rewards.
  BlockServerCalls();
  ClaimButton()->onClick();
  EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  UIPopupManager::CloseAllActivePopups();
  AllowServerCalls();
  ASSERT_TRUE(ClaimButton());
  ClaimButton()->onClick();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
}

}  // namespace
