#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/ChallengeInfo.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/events/LeaderboardRows.h"
#include "ui/events/LiveEventLeaderboard.h"

using namespace engine;

TEST_F(Interface, ADailyLeaderboardIncludesThePlayersOwnRow) {
  SignIn();
  const int64_t me = Storage::User().UserID();
  const auto row = [](int place, int64_t user, int score) {
    return Value::Map{{"position", place}, {"userID", user}, {"name", "Ada"}, {"scoreDetails", Value::Map{{"score", score}}}};
  };
  const auto challenge = MakeShared<ChallengeInfo>(Data_Gameplay::Challenges().Daily_Takedown());
  const auto list = Create<LiveEventLeaderboard>("events/leaderboard");
  const struct {
    int64_t secondUser;  // id of the player on the second rank
    int ownRank, ownScore;
    std::string shown;
  } standings[] = {
      // The player isn't among the leaders.
      {.secondUser = me + 2, .ownRank = 9, .ownScore = 1500, .shown = "01 Ada 9,000, 02 Ada 8,000, 03 Ada 7,000, 09 YOU 1,500, "},
      // The player has improved since the server created the list.
      {.secondUser = me, .ownRank = 2, .ownScore = 8500, .shown = "01 Ada 9,000, 02 YOU 8,500, 03 Ada 7,000, 04 Ada 6,000, "},
  };
  for (auto& [secondUser, ownRank, ownScore, shown] : standings) {
    const Value::List leaders{row(1, me + 1, 9000), row(2, secondUser, 8000), row(3, me + 3, 7000), row(4, me + 4, 6000)};
    challenge->ParseServerData(Value::Map{{"currentRound", Value::Map{{"leaders", leaders}}}});
    challenge->UpdateYourPlayerLeaderboardData(row(ownRank, me, ownScore));
    list->InitChallengeLeaderboard(challenge);
    world::Frames(2);
    std::string rows;
    for (auto& entry : list->object->All<LeaderboardEntryEventsPanel>(Scope::Descendants)) {
      const auto text = [&](const char* label) { return entry->object->FindDescendant(label)->Get<TextLabel>()->Text(); };
      rows += text("RankLabel") + " " + text("OpponentNameLabel") + " " + text("ScoreLabel") + ", ";
    }
    EXPECT_EQ(rows, shown);
  }
}
