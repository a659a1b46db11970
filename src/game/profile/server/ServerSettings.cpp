/*
 * Looks up the server environments, validates the stored session id, sets the game's clock from
 * the server's time and adapts the call timeout to the measured latency. The environments are read
 * once and then shared, while the session id and the timeout go through Get and Set.
 * SyncServerTime has to set the clock first; from then on CheckServerTime corrects it, until
 * DeleteLocalCache clears the flag they share.
 */
#include "game/profile/server/ServerSettings.h"
#include "core/UnbiasedTime.h"
#include "core/extensions/DateTimeHelpers.h"
#include "engine/core/Assets.h"
#include "engine/core/Value.h"
#include "game/profile/server/ErrorCode.h"
#include "game/services/AnalyticsUtilities.h"

engine::Static<bool> ServerSettings::HideChallengeGhosts;

// ---- environments

// Returns the rows of servers.json, which are in the order of ServerSettings::Servers.
static std::vector<ServerData> LoadServers() {
  std::vector<ServerData> servers;
  const engine::Value file = engine::ReadJson(engine::ReadAsset("servers.json"));
  for (const engine::Value& row : file["servers"].AsList())
    servers.push_back({
        .id = row["id"].AsText(),
        .serverName = row["serverName"].AsText(),
        .shortName = row["shortName"].AsText(),
        .serverUrl = row["serverUrl"].AsText(),
        .facebookKey = row["facebookKey"].AsText(),
        .playfabID = row["playfabID"].AsText(),
    });
  return servers;
}

const ServerData& ServerSettings::Server(Servers server) {
  // Loaded at the first call and never changed afterwards, so the returned references stay valid.
  static const std::vector<ServerData> servers = LoadServers();
  // Servers::None is -1 and becomes a huge index, for which at() throws std::out_of_range.
  return servers.at(size_t(server));
}

// ---- session

std::string ServerSettings::SessionID() const {
  const std::string id = Get("server_session", "");
  // Only visible ASCII characters are valid, since the id is sent in an HTTP header.
  const bool isValid = std::ranges::all_of(id, [](char c) { return c > ' ' && c <= '~'; });
  // A single invalid character discards the whole id, so HasSessionID is false then, too.
  return isValid ? id : "";
}

// ---- time

void ServerSettings::SyncServerTime(int64_t unixTime) {
  UnbiasedTime::ApplyCustomTimeOffset(DateTimeHelpers::UnixTimeToTicks(unixTime, DateTimeHelpers::Buffer::OneSecond));
  UnbiasedTime::HasSyncedServerTime = true;
  Analytics::Utilities::UpdateTime(unixTime);
}

void ServerSettings::CheckServerTime(int64_t unixTime) {
  constexpr int64_t maxDifference = 60;  // in s, to allow for the transmission time of a response
  const int64_t now = DateTimeHelpers::TicksToUnixTime(UnbiasedTime::Now());
  // A difference of 60 s is tolerated, 61 s sets the clock again.
  if (UnbiasedTime::HasSyncedServerTime && std::abs(now - unixTime) > maxDifference) SyncServerTime(unixTime);
}

// ---- timeout of calls

void ServerSettings::KeepAliveAndCheckLatency(delegateLoaded callback, LatencyCheckOptions options) {
  const auto storeTimeout = [this, callback](Row<DServerCall> item, int error) {
    const bool wasTested = item && !ErrorCode::IsClientError(error);
    const bool isMeasured = wasTested && latencyDetector.HasMeasured();
    // Stored before the callback runs, so that ServerTimeout already returns the new value there.
    if (isMeasured) SetServerTimeout(latencyDetector.IdealTimeout());
    callback(item, error);
  };
  latencyDetector.CheckLatency({this, storeTimeout}, options);
}

void ServerSettings::DeleteLocalCache() {
  UnbiasedTime::HasSyncedServerTime = false;
  SetIsMaintenanceMode(false);
  TimeMaintenanceStarts = 0;
  HideChallengeGhosts = false;
  EconomyHash = EconomyUrl = "";
}
