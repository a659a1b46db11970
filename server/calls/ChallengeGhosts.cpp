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

// The game's own drivers on the leaderboard have no recordings. The player's own runs take their place, each run at most once.
Value::List LeaderGhosts(const Call& call, const Table::Row& challenge) {
  const int64_t round = ChallengeRoundAt(call.now);
  const auto recordingsOf = [&](const Value& player) {
    return RecordingsOf(call, player.AsLong(), ChallengeRoundName(challenge["id"], round));
  };
  const Value& ownId = call.account["userID"];
  const std::vector<Recording> substitutes = recordingsOf(ownId);
  size_t usedSubstitutes = 0;
  Value::List ghosts;
  for (const Value& driver : ChallengeRanking(call, challenge, round).Top(challengeLeaders)) {
    if (driver["userID"] == ownId) continue;
    const std::vector<Recording> runs = recordingsOf(driver["userID"]);
    if (!runs.empty()) ghosts.push_back(DescribeGhost(driver, runs.front()));
    else if (usedSubstitutes < substitutes.size()) ghosts.push_back(DescribeGhost(driver, substitutes[usedSubstitutes++]));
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
