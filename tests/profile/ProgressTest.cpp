// Prices of skipping and extending races, tutorials, and events.
#include "game/data/missions/DTutorialMissionSet.h"
#include "game/data/sheets/events/Community.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/events/CommunityEventInfo.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/profile/Player.h"

struct Progress : Player {
  static UserProgressData& progress() { return user().ProgressData(); }
};

// ---- prices

TEST_F(Progress, SkipsCostMoreAndMore) {
  struct Skips {
    int used = 0;
    int free = 0;
    int64_t nextFreeSkip = 1'900'000'000;  // in Unix time; the session starts at 1'800'000'000
  };
  const auto cost = [&](const Skips& skips) {
    const std::string details = R"({"userID": 7, "time": 1800000000, "skipDetails": {"next": )" +
        std::to_string(skips.nextFreeSkip) + R"(, "freeAvailable": )" + std::to_string(skips.free) + R"(, "numberUsed": )" +
        std::to_string(skips.used) + "}}";
    Start(details.c_str());
    return progress().SkipCost();
  };
  EXPECT_EQ(cost({.used = 9, .free = 1}), 0);
  EXPECT_EQ(cost({.used = 9, .nextFreeSkip = 1'700'000'000}), 0) << "the next free skip has become available";
  EXPECT_EQ(cost({.used = 0}), 10);
  EXPECT_LT(cost({.used = 4}), cost({.used = 6}));
  EXPECT_EQ(cost({.used = 60}), cost({.used = 600})) << "the price has a limit";
}

TEST_F(Progress, SecondChancesCostMoreAndMore) {
  constexpr int firstCost = 100, extendersUsed = 2;
  EXPECT_EQ(UserProgressData::CalculateExtenderCost(firstCost, 1.5f, extendersUsed), 225) << "100 · 1.5²";
}

// ---- tutorials

// Set_Tobrel is the previous version of the tutorials. Players who had nearly finished it needn't play the current one.
TEST_F(Progress, PlayersOfThePreviousTutorialsStartAgainUnlessTheyHadNearlyFinished) {
  const struct {
    const char* storedProgress;
    const char* missionSet;
    int trainingProgress;
    bool isRestricted;
  } players[] = {
      {.storedProgress = "{}", .missionSet = "Set_Version2", .trainingProgress = 0, .isRestricted = true},
      {.storedProgress = R"({\"Training\": 99, \"VersusRace1\": 99})",
          .missionSet = "Set_Version2",
          .trainingProgress = 99,
          .isRestricted = true},
      {.storedProgress = R"({\"tutorialMissionSet\": \"Set_Tobrel\", \"Training\": 3, \"DailyDistance\": 5})",
          .missionSet = "Set_Tobrel",
          .trainingProgress = 99,
          .isRestricted = false},
      {.storedProgress = R"({\"tutorialMissionSet\": \"Set_Tobrel\", \"Training\": 3, \"DailyDistance\": 4})",
          .missionSet = "Set_Version2",
          .trainingProgress = 0,
          .isRestricted = true},
  };
  for (auto& [storedProgress, missionSet, trainingProgress, isRestricted] : players) {
    SCOPED_TRACE(storedProgress);
    user().DeleteLocalCache();
    Start((R"({"userID": 7, "time": 1800000000, "data": {"tutorial": ")" + std::string(storedProgress) + "\"}}").c_str());
    UserTutorialData& tutorials = user().TutorialData();
    EXPECT_EQ(tutorials.TutorialMissionSet()->id, missionSet);
    EXPECT_EQ(tutorials.GetTutorialProgress(Tutorial::Training), trainingProgress);
    EXPECT_EQ(tutorials.IsInRestrictedTutorial(), isRestricted);
  }
}

TEST_F(Progress, VersusPointsUnlockTheMissions) {
  for (const int points : {399, 400}) {
    const std::string league = R"({"league": "Versus_4p_League01", "score": )" + std::to_string(points) + "}";
    Start((R"({"userID": 7, "time": 1800000000, "versus": {"Versus_4p": )" + league + "}}").c_str());
    EXPECT_EQ(UserTutorialData::AreMissionsUnlocked(), points == 400);
  }
}

// ---- events

TEST_F(Progress, PlayersOfGhostsAreShownAsLeadersIfTheServerSendsNone) {
  Start(existingPlayer);
  Answer("challengeGetAllData", R"({"challenges": {"Daily_Distance": {"currentRound": {"eventRoundID": 9, "seed": 11}}}})");
  AwaitAnswer([&](auto callback) { progress().RefreshChallenges(callback); });
  const auto challenge = progress().GetChallengeInfo(Data_Gameplay::Challenges().Daily_Distance());
  ASSERT_TRUE(challenge);
  ASSERT_TRUE(challenge->Race());
  ASSERT_FALSE(challenge->TopPlayers()[0]);
  const std::string run =
      R"({"userID": 21, "userDisplayName": "Ada", "ghostID": "a", "levelID": ")" + challenge->Race()->LevelName();
  Answer("raceGetChallengeGhosts", (R"({"ghostData": [)" + run + "\"}]}").c_str());
  challenge->GetTopPlayersGhosts();
  ASSERT_TRUE(world::Await([] { return !ChallengeInfo::GetTopPlayersGhostsServerCallInProgress(); }));
  const auto leader = challenge->GetTopPlayerLeaderboardData(21);
  ASSERT_TRUE(leader);
  EXPECT_TRUE(leader->Ghost());
  EXPECT_EQ(leader->UserName(), "Ada");
}

// The connection may be lost during a race; then a new session sends all data again.
TEST_F(Progress, CashEarnedInARaceStaysWhenItsEventIsReceivedAgain) {
  const auto startInRound = [&](int round) {
    const std::string challenge = R"({"currentRound": {"eventRoundID": )" + std::to_string(round) +
        R"(, "seed": 1, "cashCap": {"max": 500, "earned": 100}}})";
    Start((R"({"userID": 7, "time": 1800000000, "chainEvents": {"1": {"stringID": "VorlanEasy", "entered": 1}},
        "challenges": {"Daily_Distance": )" +
        challenge + "}}")
              .c_str());
  };
  const auto challenge = [] { return progress().GetChallengeInfo(Data_Gameplay::Challenges().Daily_Distance()); };
  const auto chain = [] { return progress().GetChainEventInfo("VorlanEasy"); };
  startInRound(9);
  challenge()->RegisterRaceForCashCap();
  challenge()->TryAddToCashCapAwarded(120);
  challenge()->CashCapLimitMessageSeen = true;
  chain()->AddCashEarned(140);
  for (const int round : {9, 10}) {
    startInRound(round);
    EXPECT_TRUE(challenge()->TryAddToCashCapAwarded(30)) << round;
    EXPECT_EQ(challenge()->CashCapLimitMessageSeen, round == 9) << "the message appears once a round";
  }
  EXPECT_EQ(challenge()->CashCapAwardedThisRace(), 120 + 30 + 30);
  EXPECT_EQ(chain()->CashEarned(), 140);
}

TEST_F(Progress, CommunityEventsAreShownWhileTheServerSendsThem) {
  Start(existingPlayer);
  const Row<DGameMode> event = Data_Events::Community().Item(0);
  const std::string running = R"("1": {"stringID": ")" + event->id + R"(", "target": 9})";
  for (const bool runs : {true, false, true}) {
    Answer("eventGetCommunity", (R"({"communityTotal": {)" + (runs ? running : "") + "}}").c_str());
    AwaitAnswer([&](auto callback) { progress().RefreshCommunityEvents(callback); });
    EXPECT_EQ(progress().GetEventInfo<CommunityEventInfo>(event)->IsValid, runs);
  }
}
