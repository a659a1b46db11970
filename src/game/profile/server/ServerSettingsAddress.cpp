// The address of the game's server, and the key of a server on another machine.
#include "engine/core/Option.h"
#include "engine/device/Device.h"
#include "engine/net/HttpRequest.h"
#include "engine/storage/Files.h"
#include "game/data/DCopy.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ServerSettings.h"
#include "server/GameServer.h"

// ---- command-line options, which are kept when the game restarts itself

// Returns the address of the calls. address: host and port, or a complete URL as the server prints it.
static std::string CallAddress(std::string address) {
  if (!address.ends_with('/')) address += '/';
  if (address.find("://") == address.npos) address = "http://" + address;
  const bool hasPath = std::ranges::count(address, '/') > 3;  // "http://host/" has three
  return hasPath ? address : address + WireFormat::relativeFolder;
}
static std::string chosenAddress;  // "": the address in servers.json
static const engine::Option serverOption("server", "ADDRESS", "plays on another game server, such as 192.168.0.5:8147",
    [](const std::string& address) { chosenAddress = CallAddress(address); });

static int64_t timeOffsetHours = 0;
static const engine::Option laterOption("later", "HOURS",
    "sets the clock of the game's own server ahead, to see later events;\n"
    "this changes your progress, so use a copy of the data folder",
    [](const std::string& hours) { timeOffsetHours = std::stoll(hours); });

// ---- the game's own server, in this process. Its state is stored beside the player's settings, and it ends with the game.

namespace {
struct OwnServer : server::GameServer {
  ~OwnServer() { engine::HttpRequest::AbortAll(); }  // requests would otherwise wait for responses that never complete
};
}  // namespace
static engine::Static<std::shared_ptr<OwnServer>> ownServer;

static std::string StartServer() {
  ownServer = std::make_shared<OwnServer>();
  ownServer->TrustPlayers();  // cheating doesn't harm other players, since there are none
  ownServer->Start(0, engine::Files::DataFolder());
  ownServer->PassTime(timeOffsetHours * 3600);
  return ownServer->Address();
}

void ServerSettings::EnsureServerRuns() {
  if (serverUrl.empty()) serverUrl = StartServer();
}

std::string ServerSettings::DeviceOfOwnServer() {
  EnsureServerRuns();
  return ownServer ? ownServer->LastDevice() : "";
}

// ---- address

ServerSettings::ServerSettings() : serverUrl(chosenAddress.empty() ? CurrentServer().serverUrl : chosenAddress) {}

void ServerSettings::SetServerURL(const std::string& url) {
  serverUrl = url;
  isKeyExchangeDone = false;
  serverKey = "";
}

static std::string HostOf(const std::string& address) {  // "http://192.168.0.5:8147/call/" gives "192.168.0.5:8147"
  const size_t start = address.find("://") + 3;
  return address.substr(start, address.find('/', start) - start);
}
static std::string WithoutPort(const std::string& host) {  // "192.168.0.5:8147" gives "192.168.0.5", and "[::1]:8147" "[::1]"
  const size_t lastColon = host.rfind(':');
  const size_t bracket = host.rfind(']');  // ends an IPv6 address, which contains colons, too
  const bool hasPort = lastColon != host.npos && (bracket == host.npos || lastColon > bracket);
  return hasPort ? host.substr(0, lastColon) : host;
}
// Gives "https://192.168.0.5:8147/". The server accepts encrypted connections on the same port, which is 80 if the address has
// none.
static std::string HttpsAddress(const std::string& address) {
  const std::string host = HostOf(address);
  const bool hasPort = host != WithoutPort(host);
  return "https://" + host + (hasPort ? "/" : ":80/");
}

std::string ServerSettings::ServerCallURL() {
  EnsureServerRuns();
  const std::string baseAddress = serverKey.empty() ? serverUrl : HttpsAddress(serverUrl) + WireFormat::relativeFolder;
  return baseAddress + "v" + std::to_string(WireFormat::version) + "/";
}

// Unlike calls, pages aren't encrypted, since browsers don't know the server's key.
std::string ServerSettings::WebPageURL(const std::string& page) {
  EnsureServerRuns();
  const std::string website = serverUrl.substr(0, serverUrl.rfind(WireFormat::folder));
  const std::string language(engine::EnumNames<DCopy::eLanguage>::Of(DCopy::Language()));
  return website + "/pages/" + language + page + "?garage=" + std::to_string(User().UserLevel());
}

bool ServerSettings::IsServerLocal() const {
  if (serverUrl.empty()) return true;                   // the game's own server, which hasn't been started yet
  if (!serverUrl.starts_with("http://")) return false;  // a server with a certificate is on the internet
  const std::string host = WithoutPort(HostOf(serverUrl));
  return host == "127.0.0.1" || host == "[::1]" || host == "localhost" || std::ranges::count(engine::Device::Addresses(), host);
}

std::string ServerSettings::PersistentAddress() const { return ownServer && serverUrl == ownServer->Address() ? "" : serverUrl; }
bool ServerSettings::HasServerChanged() const { return Get("server_address", "") != PersistentAddress(); }

void ServerSettings::StoreServerAddress() {
  if (HasServerChanged()) SetSessionID("");  // a session is only valid on the server that started it
  Set("server_address", PersistentAddress());
}

// ---- key of a server on another machine

std::shared_ptr<engine::HttpRequest> ServerSettings::CreateKeyRequest() {
  return engine::HttpRequest::Get("http://" + HostOf(serverUrl) + "/key");
}

bool ServerSettings::ProcessKeyResponse(const engine::HttpRequest& response) {
  constexpr size_t keyLength = 52;  // "sha256//" and 32 bytes in Base64
  const bool hasKey = response.Status() == 200 && response.Body().starts_with("sha256//") && response.Body().size() == keyLength;
  const bool isWithoutKey = response.Status() == 404;  // for instance behind a proxy, which encrypts the connections
  if (!hasKey && !isWithoutKey) return false;
  isKeyExchangeDone = true;
  serverKey = hasKey ? response.Body() : "";
  if (hasKey) engine::HttpRequest::Trust(HttpsAddress(serverUrl), serverKey);
  if (Get("server_key", "") != serverKey) SetSessionID("");  // another server has this address now, and doesn't know the session
  Set("server_key", serverKey);
  return true;
}
