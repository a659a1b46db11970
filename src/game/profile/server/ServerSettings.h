#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include "engine/core/Routine.h"
#include "game/profile/Storage.h"
#include "game/profile/server/CallLatencyDetector.h"
#include "game/profile/server/WireFormat.h"

namespace engine {
class HttpRequest;
}

// An environment of the game's services, from assets/servers.json.
struct ServerData {
  std::string id;
  std::string serverName;
  std::string shortName;
  std::string serverUrl;    // "https://…/call/"; "": the game's own server, in the same process
  std::string facebookKey;  // the game's id at the social network
  std::string playfabID;    // the game's id at the back end
};

// The game's settings for its server.
//   ServerSettings.cpp          environments, session, clock and timeout
//   ServerSettingsAddress.cpp   address and key of the server; starts the game's own server
//   ServerSettingsDevice.cpp    ids by which servers know this device
//   ServerSettingsEconomy.cpp   values of the economy that the server has changed
class ServerSettings : public Storage {
 public:
  ENUM_IN_CLASS(Servers, None = -1, Live, Candidate, Staging, Dev, QA, Series, MAX)

  // The game uses the environment Live. The others are for tests of the services, and can only be chosen in CurrentServer.
  static const ServerData& Server(Servers server);
  static const ServerData& CurrentServer() { return Server(Servers::Live); }

  ServerSettings();

  // ---- address
  std::string ServerCallURL();  // "http://127.0.0.1:40123/call/v6/"; starts the game's own server if necessary
  // Returns the address of a page for the browser: "/terms" gives "http://127.0.0.1:40123/pages/en/terms?garage=1".
  std::string WebPageURL(const std::string& page);
  bool IsServerLocal() const;             // no network is needed
  std::string PersistentAddress() const;  // "" for the game's own server, since its port differs each time
  bool HasServerChanged() const;          // true if the device still has the data of another server, see StoreServerAddress
  void StoreServerAddress();              // also forgets the session of another server

  // ---- session, and the ids of this device
  std::string SessionID() const;  // "": none yet, or corrupt
  void SetSessionID(const std::string& id) { Set("server_session", id); }
  bool HasSessionID() const { return !SessionID().empty(); }
  std::string DeviceID();                       // 32 hexadecimal digits, generated at the first start
  void AddDeviceID(engine::Value& parameters);  // adds the device's id for the current server

  // ---- key exchange
  // The key of a server on another machine is fetched before anything is sent to it. This protects the traffic from eavesdropping,
  // and gives the device a separate id for each server. With a common id, the operator of a server could log in as their guests on
  // other servers.
  bool IsKeyExchangeDone() const {  // also true if no key exchange is necessary
    return isKeyExchangeDone || !serverUrl.starts_with("http://") || IsServerLocal();
  }
  std::shared_ptr<engine::HttpRequest> CreateKeyRequest();
  bool ProcessKeyResponse(const engine::HttpRequest& response);  // false if this wasn't a response to the key request

  // ---- timeout of calls
  // Returns the time in s without progress after which a call fails.
  int ServerTimeout() const { return Get("server_timeout", CallLatencyDetector::DefaultTimeout); }
  void SetServerTimeout(int seconds) { Set("server_timeout", seconds); }
  // Measures the latency if a test is due or forced, and calls back with the result. Otherwise calls back at once.
  void KeepAliveAndCheckLatency(delegateLoaded callback, LatencyCheckOptions options = {});
  bool DoesNeedToRecheckLatency() const { return latencyDetector.DoesNeedToRecheckLatency(); }  // true if a test is due
  void ResetLatency() { latencyDetector.Reset(); }  // makes the next call repeat the test

  // ---- set by the server
  static engine::Static<bool> HideChallengeGhosts;  // challenges show no recorded drives of other players
  int64_t TimeMaintenanceStarts = 0;                // ticks; 0: not announced
  void SetIsMaintenanceMode(bool to) { Set("server_maintenance", to); }

  // ---- versions
  static constexpr int OperatingSystemID = 2;                        // the server's number for Linux
  int LastVersionPlayed() const { return Get("serverVersion", 0); }  // version of the server protocol when the game was last played
  bool IsServerVersionNew() const { return LastVersionPlayed() != WireFormat::version; }
  void SetServerVersion() { Set("serverVersion", WireFormat::version); }

  // ---- clock
  void SyncServerTime(int64_t unixTime);   // sets the game's clock
  void CheckServerTime(int64_t unixTime);  // sets it if the time in a response differs: the device's clock may have been changed

  // ---- economy
  // Loads values of the game's economy that the server has changed. The text is downloaded if its hash is new, and cached for the
  // next run. Calls back when the sheets are up to date, or if that fails.
  void StartLoadingSheetsData(
      const std::string& hash, const std::string& url, Row<DServerCall> item, const delegateLoaded& callback);
  static std::string SheetsDataCacheLocation();

  void LoadLocalCache() override {}
  void DeleteLocalCache() override;

  // ---- not called by the game yet
  void SetServerURL(const std::string& url);  // "http://127.0.0.1:40123/call/"
  bool IsMaintenanceMode() const { return Get("server_maintenance", false); }

 private:
  engine::Routine LoadEconomy(engine::Callback<> onLoaded);
  void EnsureServerRuns();          // starts the game's own server if it is used
  std::string DeviceOfOwnServer();  // the id that the game's own server has stored; "": none

  std::string serverUrl;  // "": the game's own server, not started yet
  bool isKeyExchangeDone = false;
  std::string serverKey;  // public key of the server; "": it has none
  CallLatencyDetector latencyDetector;

  // The economy data that the server has announced. The address is relative to that of the calls.
  std::string EconomyHash;
  std::string EconomyUrl;
};
