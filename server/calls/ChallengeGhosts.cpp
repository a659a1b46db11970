#include "server/CallGroup.h"
#include "server/calls/ChallengeRounds.h"
#include "server/calls/Recordings.h"

// Sends the recordings of the day's best players in a challenge, who then appear in the race as ghosts.
namespace server {
namespace {

Value DescribeGhost(const Value& driver, const Recording& run) {
  return Value::Map{{"userID", driver["userID"]}, {"ghostID", run.id}, {"ghostURL", run.address}, {"levelID", run.level},
      {"distance", run.score}, {"carDetails", run.look}, {"userDisplayName", driver["name"]}, {"avatar", driver["avatarID"]},
      {"avatarUrl", ""}};
}

// Returns the ghosts of the other leaders. The game's own drivers on the leaderboard have no recordings. The player's own runs take
// their place, each run at most once.
Value::List LeaderGhosts(const Call& call, const Table::Row& challenge) {
  const int64_t round = ChallengeRoundAt(call.now);
  const std::string roundName = ChallengeRoundName(challenge["id"], round);
  std::vector<Recording> unusedOwnRuns = RecordingsOf(call, call.PlayerId(), roundName);
  Value::List ghosts;
  for (const Value& driver : ChallengeRanking(call, challenge, round).Top(challengeLeaders)) {
    const int64_t driverId = driver["userID"].AsLong();
    if (driverId == call.PlayerId()) continue;
    const std::vector<Recording> runs = RecordingsOf(call, driverId, roundName);  // the best first
    if (!runs.empty()) {
      ghosts.push_back(DescribeGhost(driver, runs.front()));
    } else if (!unusedOwnRuns.empty()) {
      ghosts.push_back(DescribeGhost(driver, unusedOwnRuns.front()));
      unusedOwnRuns.erase(unusedOwnRuns.begin());
    }
  }
  return ghosts;
}

void GetGhosts(Call& call) {
  const auto challenge = ChallengeSheet().Find(call.Text("challengeID"));
  call.response.Set("ghostData", challenge ? LeaderGhosts(call, challenge) : Value::List());
}

const CallGroup challengeGhosts({.calls = {{"raceGetChallengeGhosts", GetGhosts}}});

}  // namespace
}  // namespace server
