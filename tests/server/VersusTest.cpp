/*
 * Plays whole versus races against a test server and checks what the answers say about the
 * player's points, league, prizes and offers. Finish and ReachNextLeague do the racing; the
 * standing that one race leaves is where the next one begins, so the order of the races within a
 * test decides the expected values. The last test needs no race: it reads leaderboards and
 * compares the cars of their drivers with the limits in the game's own data.
 */
#include <gmock/gmock.h>
#include <set>
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "server/calls/Leaderboard.h"
#include "tests/server/VersusRaces.h"

namespace {

// Points and leagues of versus races. VersusRecordingsTest.cpp tests their opponents.
struct VersusTest : VersusRaces {
  static constexpr int pointsForWin = 100;
  static constexpr int winsPerLeague = 8;  // the second league begins at 800 points, the third one of Versus_4p at 1600

  // Finishes a race in this position, and returns the player's new standing.
  Value Finish(int position, const char* versus = "Versus_4p") {
    // In this standing, "change" holds the points of this race alone, while "score" is the sum of
    // all races so far.
    return Race(device, car, {.position = position}, versus).end["versus"];
  }
  // Wins until the player enters the next league, and returns the server's answer to the last victory.
  Value ReachNextLeague(const char* versus = "Versus_4p") {
    Value answer;
    // Starting from 0 points, the first call ends at 8 * 100 = 800, and a second one in the same
    // mode at 1600. Both stop exactly on a threshold, provided that no other race came in between.
    for (int i = 0; i < winsPerLeague; ++i) answer = Race(device, car, {.position = 1}, versus).end;
    return answer;
  }
};

// ---- points

TEST_F(VersusTest, EachRaceCountsOnce) {
  const Answers race = Race(device, car, {.position = 1});
  EXPECT_EQ(race.end["versus"]["change"].AsLong(), pointsForWin);
  // Sends the same raceID a second time. A race that doesn't count is answered without any
  // "versus" entry, not with a change of 0.
  EXPECT_FALSE(EndRace(device, race.start["raceID"], {.position = 1}).Has("versus")) << "the race has counted again";
}

TEST_F(VersusTest, ARaceThatNeverStartedDoesntCount) {
  // The search already hands out a raceID. The test skips the start and reports a victory at once.
  const Value race = FindOpponents(device, car)["raceID"];
  EXPECT_FALSE(EndRace(device, race, {.position = 1}).Has("versus"));
}

TEST_F(VersusTest, BetterPositionsGiveMorePoints) {
  std::vector<int64_t> points;
  // From the last place to the first, so the points have to rise from one element to the next.
  for (const int position : {4, 3, 2, 1}) points.push_back(Finish(position)["change"].AsLong());
  // Finds the first neighbours where the earlier value is at least as large as the later one.
  // Points such as 10, 20, 20 would stop at the equal pair, so only a strict rise reaches the end.
  EXPECT_EQ(std::ranges::adjacent_find(points, std::greater_equal()), points.end()) << testing::PrintToString(points);
  EXPECT_EQ(Finish(-1)["change"].AsLong(), points[0]) << "a wrecked player doesn't get the points of the last place";
}

// ---- leagues

TEST_F(VersusTest, PointsLeadToHigherLeagues) {
  const Value standing = ReachNextLeague()["versus"];
  EXPECT_EQ(standing["score"].AsLong(), winsPerLeague * pointsForWin);
  EXPECT_EQ(standing["league"].AsText(), "Versus_4p_League02");
  // One entry per page is enough, because the player's own place comes in "userStats", apart from
  // the listed drivers.
  const Value leaderboard = device.Call("statsVersusLeaderboard",
      Value::Map{{"versusID", "Versus_4p"}, {"leagueID", standing["league"]}, {"page", 1}, {"perPage", 1}});
  EXPECT_EQ(standing["rank"], leaderboard["userStats"]["position"]);
}

TEST_F(VersusTest, TheShownBonusOfALeagueIsStored) {
  const Value league = ReachNextLeague()["versus"]["league"];
  device.Call("profileVersusFlag", Value::Map{{"versusID", "Versus_4p"}, {"league", league}});
  // Reads the flag back with another call, so it must have been kept beyond the answer to the
  // first one.
  EXPECT_EQ(device.Call("sessionWhoAmI")["versus"]["Versus_4p"]["highestFlag"], league);
}

TEST_F(VersusTest, TheOfferOfANewLeagueReplacesThePreviousOne) {
  const auto runningLeagueOffers = [](const Value& answer) {
    std::set<std::string> names;
    for (auto& offer : answer["offersAvailable"].AsList()) {
      const bool hasStarted = offer["offerEnd"].AsLong() > 0;
      if (hasStarted && offer["offerType"].AsText() == "Versus") names.insert(offer["offerName"].AsText());
    }
    return names;
  };
  EXPECT_THAT(runningLeagueOffers(ReachNextLeague()), testing::ElementsAre("versusPromotion01"));
  // ElementsAre wants exactly this one name, so the check also fails if the first promotion is
  // still running.
  EXPECT_THAT(runningLeagueOffers(ReachNextLeague()), testing::ElementsAre("versusPromotion02"));
}

TEST_F(VersusTest, PrizesOfSeveralLeaguesAreClaimedOneAfterTheOther) {
  ReachNextLeague();
  // Two leagues are reached without a claim in between. The standing then names the older prize,
  // not that of the current league.
  const Value standing = ReachNextLeague()["versus"];
  EXPECT_EQ(standing["league"].AsText(), "Versus_4p_League03");
  EXPECT_EQ(standing["pendingPrizeLeague"].AsText(), "Versus_4p_League02");

  const auto claimFirstPrize = [this] {
    device.Call("caseSetPending",
        Value::Map{
            {"caseID", "Versus_League02"}, {"caseType", "VersusLeague"}, {"caseCategory", "instant"}, {"caseLeague", "Versus_4p"}});
    return device.error;
  };
  EXPECT_EQ(claimFirstPrize(), ErrorCode::SUCCESS);
  EXPECT_EQ(claimFirstPrize(), ErrorCode::UNKNOWN_ERROR) << "a prize is given twice";
  // The race serves to get a new standing: with the first prize claimed, the next one moves up.
  EXPECT_EQ(Finish(1)["pendingPrizeLeague"].AsText(), "Versus_4p_League03");
}

TEST_F(VersusTest, ADefeatCanLeadToALowerLeague) {
  EXPECT_EQ(ReachNextLeague("Versus_1v1")["versus"]["league"].AsText(), "Versus_1v1_League02");
  // The player has exactly the 800 points with which the league begins, so the loss of a single
  // point is enough to fall back.
  EXPECT_EQ(Finish(2, "Versus_1v1")["league"].AsText(), "Versus_1v1_League01");
  const Value standing = Finish(1, "Versus_1v1");
  EXPECT_EQ(standing["league"].AsText(), "Versus_1v1_League02");
  EXPECT_EQ(standing["bestLeague"].AsText(), "Versus_1v1_League02");
  // The victory leads into the second league again, but its prize was already earned the first
  // time.
  EXPECT_EQ(standing["laterPrizes"].Count(), 0u) << "the prize of a league is won twice";
}

// ---- the game's own drivers on the leaderboards

// Returns the car of a look: "Car=civic;Paint=…" gives the civic.
Row<DCar> CarIn(const std::string& look) {
  // In the example, '=' is at 3 and ';' at 9, so five characters from index 4 are taken. Without a
  // ';' the rest of the text is the name, and without a '=' npos + 1 wraps to 0, so the name
  // begins at the start.
  const size_t start = look.find('=') + 1;
  return Data_Cars::car().Item(look.substr(start, look.find(';') - start));
}

TEST_F(VersusTest, LeagueDriversHaveCarsAsStrongAsThePlayers) {
  const struct {
    const char* league;
    int usualIndex;  // performance index of the cars that players of this league use
  } leagues[] = {{"Versus_4p_League01", 620}, {"Versus_4p_League05", 870}, {"Versus_4p_League10", 1180}};
  constexpr int maxBelowUsual = 120, maxAboveUsual = 150;
  constexpr auto driverCount = size_t(server::Leaderboard::driverCount);
  for (auto& [league, usualIndex] : leagues) {
    SCOPED_TRACE(league);
    // Asks for all drivers on a single page, so that the loop below checks each of them.
    const Value leaderboard = device.Call("statsVersusLeaderboard",
        Value::Map{{"versusID", "Versus_4p"}, {"leagueID", league}, {"page", 1}, {"perPage", int(driverCount)}});
    EXPECT_EQ(leaderboard["items"].Count(), driverCount);
    for (const Value& driver : leaderboard["items"].AsList()) {
      const std::string look = driver["carDetails"]["display"].AsText();
      const int index = driver["carDetails"]["pi"].AsInt();
      // For the first league, this allows an index from 620 - 120 = 500 to 620 + 150 = 770.
      EXPECT_GE(index, usualIndex - maxBelowUsual) << look;
      EXPECT_LE(index, usualIndex + maxAboveUsual) << look;

      // The index must also be one that this very car can reach with some set of upgrades, or the
      // driver would have an impossible car.
      const auto [lowest, highest] = DUpgradeData::GetPILimits({.car = CarIn(look)});
      EXPECT_GE(index, int(lowest)) << look << " is stronger even without upgrades";
      EXPECT_LE(index, int(highest)) << look << " is weaker even with all upgrades";
    }
  }
}

}  // namespace
