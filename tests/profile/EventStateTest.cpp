// What the game knows about the player's events, and how it changes with the server's answers.
#include "game/data/sheets/events/Community.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/events/CommunityEventInfo.h"
#include "game/profile/UserProgressData.h"
#include "tests/profile/Player.h"

struct EventState : Player {
  static UserProgressData& ProgressData() { return User().ProgressData(); }
  static engine::Shared<ChallengeInfo> DailyRun() {
    return ProgressData().GetChallengeInfo(Data_Gameplay::Challenges().Daily_Distance());
  }
};

TEST_F(EventState, TheDriversOfGhostsReplaceAMissingLeaderboard) {
  Start(existingPlayer);
  Answer("challengeGetAllData", R"({"challenges": {"Daily_Distance": {"currentRound": {"eventRoundID": 9, "seed": 11}}}})");
  AwaitSuccess([&](auto callback) { ProgressData().RefreshChallenges(callback); });
  const auto challenge = DailyRun();
  ASSERT_TRUE(challenge);
  ASSERT_TRUE(challenge->Race());
  ASSERT_FALSE(challenge->TopPlayers()[0]) << "the server has sent a leaderboard";

  constexpr int ada = 21;  // id of a player
  const Value run =
      Value::Map{{"userID", ada}, {"userDisplayName", "Ada"}, {"ghostID", "a"}, {"levelID", challenge->Race()->LevelName()}};
  Answer("raceGetChallengeGhosts", Value::Map{{"ghostData", Value::List{run}}});
  challenge->GetTopPlayersGhosts();
  ASSERT_TRUE(world::Await([] { return !ChallengeInfo::GetTopPlayersGhostsServerCallInProgress(); }));

  const auto leader = challenge->GetTopPlayerLeaderboardData(ada);
  ASSERT_TRUE(leader);
  EXPECT_TRUE(leader->Ghost());
  EXPECT_EQ(leader->UserName(), "Ada");
}

// The connection may be lost during a race; then a new session sends all data again. The cash earned so far has to stay.
struct CashDuringARace : EventState {
  static constexpr int earnedInRace = 120;
  static constexpr int round = 9, nextRound = 10;  // of the daily run

  // Starts a session, in which the server sends the daily run.
  void StartInRound(int currentRound) {
    const Value cashCap = Value::Map{{"max", 500}, {"earned", 100}};
    const Value details = Value::Map{{"eventRoundID", currentRound}, {"seed", 1}, {"cashCap", cashCap}};
    StartWith(Value::Map{{"challenges", Value::Map{{"Daily_Distance", Value::Map{{"currentRound", details}}}}}});
  }
  CashDuringARace() {
    StartInRound(round);
    DailyRun()->RegisterRaceForCashCap();
    DailyRun()->TryAddToCashCapAwarded(earnedInRace);
    DailyRun()->CashCapLimitMessageSeen = true;
  }
};

TEST_F(CashDuringARace, StaysWhenItsEventIsReceivedAgain) {
  StartInRound(round);
  EXPECT_TRUE(DailyRun()->TryAddToCashCapAwarded(30));
  EXPECT_EQ(DailyRun()->CashCapAwardedThisRace(), earnedInRace + 30);
}

TEST_F(CashDuringARace, StaysWhenANewRoundBegins) {
  StartInRound(nextRound);
  EXPECT_EQ(DailyRun()->CashCapAwardedThisRace(), earnedInRace);
}

TEST_F(CashDuringARace, TheMessageAboutItsLimitAppearsOnceARound) {
  StartInRound(round);
  EXPECT_TRUE(DailyRun()->CashCapLimitMessageSeen);
  StartInRound(nextRound);
  EXPECT_FALSE(DailyRun()->CashCapLimitMessageSeen);
}

TEST_F(EventState, CashOfAChainEventStaysWhenTheEventIsReceivedAgain) {
  const auto receive = [this] {
    const Value chain = Value::Map{{"stringID", "VorlanEasy"}, {"entered", 1}};  // entered: the player takes part
    StartWith(Value::Map{{"chainEvents", Value::Map{{"1", chain}}}});
  };
  receive();
  ProgressData().GetChainEventInfo("VorlanEasy")->AddCashEarned(140);
  receive();
  EXPECT_EQ(ProgressData().GetChainEventInfo("VorlanEasy")->CashEarned(), 140);
}

TEST_F(EventState, CommunityEventsAreShownWhileTheServerSendsThem) {
  Start(existingPlayer);
  const Row<DGameMode> event = Data_Events::Community().Item(0);
  const Value::Map none, running{{"1", Value::Map{{"stringID", event->id}, {"target", 9}}}};
  for (const bool runs : {true, false, true}) {
    Answer("eventGetCommunity", Value::Map{{"communityTotal", runs ? running : none}});
    AwaitSuccess([&](auto callback) { ProgressData().RefreshCommunityEvents(callback); });
    EXPECT_EQ(ProgressData().GetEventInfo<CommunityEventInfo>(event)->IsValid, runs);
  }
}
