#pragma once
#include "engine/core/Routine.h"
#include "game/profile/Storage.h"
#include "game/profile/server/CallLatencyDetector.h"
#include "game/profile/server/WireFormat.h"

namespace engine {
class HttpRequest;
}

// One environment of the game's services, as assets/servers.json describes it.
struct ServerData {
  std::string id, serverName, shortName;
  std::string serverUrl;               // "https://…/call/"; "": the game's own server, in its own process
  std::string facebookKey, playfabID;  // the game's ids at the social network and the back end
};

// What the game knows about its server: where it is, the session and the device, how long a call may take, maintenance.
class ServerSettings : public Storage {
 public:
  ENUM_IN_CLASS(Servers, None = -1, Live, Candidate, Staging, Dev, QA, Series, MAX)

  static const ServerData& Server(Servers which);
  static const ServerData& CurrentServer() { return Server(Servers::Live); }
  static constexpr int OperatingSystemID = 2;       // as the session start tells it
  static engine::Static<bool> HideChallengeGhosts;  // by the server's wish

  ServerSettings();
  std::string ServerCallURL();                // "http://127.0.0.1:40123/call/v6/"; starts the game's own server if need be
  void SetServerURL(const std::string& url);  // "http://127.0.0.1:40123/call/"
  bool IsServerHere() const;                  // on this machine: no network is needed
  std::string LastingAddress() const;         // "": the game's own, which has another one each time
  bool IsAnotherServer();                     // than at the last start: what the device holds of the player isn't from this one

  std::string SessionID() const;  // "": none yet, or damaged
  void SetSessionID(const std::string& id) { Set("server_session", id); }
  bool HasSessionID() const { return !SessionID().empty(); }
  std::string DeviceID();  // 32 hexadecimal digits, drawn at the first run

  // A server on another machine is asked for its key before it is told anything. Then nobody on the way can read what is sent, and
  // the device has an id for this server alone: with one for all, whoever runs a server could play for their guests elsewhere.
  bool IsMet() const { return isMet || !serverUrl.starts_with("http://") || IsServerHere(); }
  std::shared_ptr<engine::HttpRequest> Introduction();
  bool Meet(const engine::HttpRequest& answered);  // false: that was no answer to it
  void TellDevice(engine::Value& parameters);      // who calls, as this server knows it

  int ServerTimeout() const { return Get("server_timeout", CallLatencyDetector::DefaultTimeout); }  // s without progress
  void SetServerTimeout(int seconds) { Set("server_timeout", seconds); }
  // Answers at once, or after a test of the connection when one is due or forced; with that test's result.
  void KeepAliveAndCheckLatency(delegateLoaded callback, bool force);
  bool DoesNeedToRecheckLatency() const { return latencyDetector.DoesNeedToRecheckLatency(); }
  void ResetLatency() { latencyDetector.Reset(); }

  bool IsMaintenanceMode() const { return Get("server_maintenance", false); }
  void SetIsMaintenanceMode(bool to) { Set("server_maintenance", to); }
  int64_t TimeMaintenanceStarts = 0;  // ticks; 0: none announced

  int LastVersionPlayed() const { return Get("serverVersion", 0); }  // of the protocol
  bool IsServerVersionNew() const { return LastVersionPlayed() != WireFormat::version; }
  void SetServerVersion() { Set("serverVersion", WireFormat::version); }

  void SyncServerTime(int64_t unixTime);
  void CheckServerTime(int64_t unixTime);  // as an answer tells it: the device's clock may have been put right meanwhile

  // Numbers of the game that the server has changed. Their text is fetched when its hash is a new one, and kept for the next run.
  // Answers when the sheets have them, or stay as they are.
  static std::string SheetsDataCacheLocation();
  void StartLoadingSheetsData(
      const std::string& hash, const std::string& url, Row<DServerCall> item, const delegateLoaded& callback);
  std::string EconomyHash, EconomyUrl;

  void LoadLocalCache() override {}
  void DeleteLocalCache() override;

 private:
  engine::Routine LoadEconomy(engine::Callback<> loaded);
  std::string IDFor(const std::string& server);
  std::string serverUrl;  // "": the game's own, not started yet
  bool isMet = false;
  std::string key;  // of the server's encryption; "": it has none
  CallLatencyDetector latencyDetector;
};
