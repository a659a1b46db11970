#include "game/data/sheets/common/ServerCalls.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/Server.h"
#include "game/profile/server/ServerSettings.h"
#include "game/profile/server/UnhandledError.h"

using engine::Shared, engine::Value;

static Row<DServerCall> GhostCall() { return Data_Common::ServerCalls().raceGetChallengeGhosts(); }

bool ChallengeInfo::GetTopPlayersGhostsServerCallInProgress() { return !GhostCall()->CanStartCall(); }

void ChallengeInfo::GetTopPlayersGhosts() {
  // The callback owns this object, since the server's next response about challenges replaces it.
  const auto onReturned = [self = shared_from_this()](
                              Row<DServerCall> item, int error) { self->ParseTopPlayersGhosts(item, error); };
  GhostCall()->Call(Value::Map{{"challengeID", ID()}, {"tierName", TierID()}}, engine::Then(onReturned));
}

// Reads the player's recorded drive, without the recording itself.
static void ParseGhostData(OpponentLeaderboardData& player, const Value& data) {
  const Shared<DGhost> ghost = player.Ghost() ? player.Ghost() : engine::MakeShared<DGhost>();
  const std::string id = data["ghostID"].ToText();
  const std::string address = data["ghostURL"].AsText();
  const bool isAnotherRun = ghost->serverReplayID != id || ghost->ghostURL != address;
  if (isAnotherRun) ghost->SetReplay(nullptr);  // the new recording still has to be downloaded
  ghost->serverReplayID = id;
  ghost->ghostURL = address;
  player.ghostURL = address;
  ghost->userID = player.UserID();
  ghost->userName = data["userDisplayName"].AsText();
  ghost->distance = data["distance"].AsFloat();
  ghost->avatarID = data["avatar"].AsInt();
  ghost->imageURL = data["avatarUrl"].AsText();
  ghost->carData = data["carDetails"].AsText();
  ghost->level = data["levelID"].AsText();
  ghost->ValidateCarData();
  player.SetGhost(ghost);
}

void ChallengeInfo::ParseTopPlayersGhosts(Row<DServerCall> item, int error) {
  if (error != ErrorCode::SUCCESS) return ShowUnhandledError(item, error);
  if (!ShowGhosts() || ServerSettings::HideChallengeGhosts || !item->ContainsKey("ghostData")) return;
  // If the leaderboard hasn't been loaded yet, it is read from the list of ghosts: the entries of both lists have the same fields.
  const bool hasLeaderboard = bool(topPlayers[0]);
  if (!hasLeaderboard) ParseLeaders(item->GetItem("ghostData"));

  for (const Value& data : item->GetList("ghostData")) {
    const bool isOnThisTrack = Race() && Race()->LevelName() == data["levelID"].AsText();
    const Player player = isOnThisTrack ? GetTopPlayerLeaderboardData(data["userID"].AsLong()) : nullptr;
    if (player) ParseGhostData(*player, data);
  }
}
