#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/ChallengeInfo.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/events/LeaderboardRows.h"
#include "ui/events/LiveEventLeaderboard.h"

using namespace engine;

namespace {

// The leaderboard on the panel of a daily challenge, which has four rows.
struct DailyLeaderboard : Interface {
  int64_t me = 0;  // id of the player

  DailyLeaderboard() {
    SignIn();
    me = Storage::User().UserID();
  }

  // Returns a player's result as the server sends it.
  static Value Result(int rank, int64_t userId, const char* name, int score) {
    return Value::Map{{"position", rank}, {"userID", userId}, {"name", name}, {"scoreDetails", Value::Map{{"score", score}}}};
  }

  // Returns the rows that appear for these leaders and the player's own result.
  std::vector<std::string> RowsFor(const Value::List& leaders, const Value& ownResult) {
    const auto challenge = MakeShared<ChallengeInfo>(Data_Gameplay::Challenges().Daily_Takedown());
    challenge->ParseServerData(Value::Map{{"currentRound", Value::Map{{"leaders", leaders}}}});
    challenge->UpdateYourPlayerLeaderboardData(ownResult);
    const auto leaderboard = Create<LiveEventLeaderboard>("events/leaderboard");
    leaderboard->InitChallengeLeaderboard(challenge);
    world::Frames(2);

    std::vector<std::string> rows;
    for (auto& row : leaderboard->object->All<LeaderboardEntryEventsPanel>(Scope::Descendants))
      rows.push_back(TextOf(row->object, "RankLabel") + " " + TextOf(row->object, "OpponentNameLabel") + " " +
          TextOf(row->object, "ScoreLabel"));
    return rows;
  }
};

TEST_F(DailyLeaderboard, EndsWithThePlayerWhoIsNotAmongTheLeaders) {
  const Value::List leaders{
      Result(1, me + 1, "Ada", 9000), Result(2, me + 2, "Bo", 8000), Result(3, me + 3, "Cy", 7000), Result(4, me + 4, "Di", 6000)};
  EXPECT_THAT(RowsFor(leaders, Result(9, me, "Eve", 1500)),
      testing::ElementsAre("01 Ada 9,000", "02 Bo 8,000", "03 Cy 7,000", "09 YOU 1,500"));
}

TEST_F(DailyLeaderboard, ShowsThePlayersLatestScoreAmongTheLeaders) {
  const Value::List leaders{
      Result(1, me + 1, "Ada", 9000), Result(2, me, "Eve", 8000), Result(3, me + 3, "Cy", 7000), Result(4, me + 4, "Di", 6000)};
  const Value improvedResult = Result(2, me, "Eve", 8500);  // newer than the server's list
  EXPECT_THAT(RowsFor(leaders, improvedResult), testing::ElementsAre("01 Ada 9,000", "02 YOU 8,500", "03 Cy 7,000", "04 Di 6,000"));
}

}  // namespace
