#include "server/GameServer.h"
#include <atomic>
#include <mutex>
#include <thread>
#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/net/Ciphers.h"
#include "game/profile/server/WireFormat.h"
#include "server/Bundles.h"
#include "server/Call.h"
#include "server/CallSlots.h"
#include "server/ThrottledHttpServer.h"
#include "server/Transaction.h"
#include "server/WebPages.h"
#include "server/calls/Recordings.h"

namespace server {

// Limits how much permanent data a caller on another machine may add per day, so that nobody can fill the disk.
class DailyLimit {
 public:
  DailyLimit(int maxCount, std::string description, int errorCode)
      : maxCount(maxCount), description(std::move(description)), errorCode(errorCode) {}
  void Check(const std::string& caller) {
    const std::lock_guard lock(mutex);
    const auto found = CountsOfToday().find(caller);
    if (found != countByCaller.end() && found->second >= maxCount)
      throw Refusal(errorCode, "too many " + description + " from " + caller);
  }
  void Add(const std::string& caller) {
    const std::lock_guard lock(mutex);
    if (!caller.empty()) ++CountsOfToday()[caller];
  }

 private:
  std::map<std::string, int>& CountsOfToday() {
    const int64_t currentDay = std::time(nullptr) / day;
    if (currentDay != today) countByCaller.clear();
    today = currentDay;
    return countByCaller;
  }
  const int maxCount;
  const std::string description;
  const int errorCode;
  std::mutex mutex;
  std::map<std::string, int> countByCaller;
  int64_t today = 0;
};

struct GameServer::Running {
  ThrottledHttpServer http;
  std::thread thread;
  int port = 0;
  std::string host;
  bool trustsPlayers = false;
  State state;
  CallSlots callSlots{64};               // calls at once; most of them wait for the disk
  std::mutex retryMutex;                 // serialises the retries of outdated calls
  std::atomic<int64_t> clockOffset = 0;  // seconds by which PassTime has advanced the clock
  DailyLimit newPlayers{100, "new players", ErrorCode::SERVER_BUSY};
  DailyLimit payments{200, "payments", ErrorCode::UNKNOWN_ERROR};      // the game sends them again on another day
  DailyLimit recordings{500, "recordings", ErrorCode::UNKNOWN_ERROR};  // more would displace other players' recordings

  struct Request {
    std::string name;
    std::string session;
    std::string body;
    std::string caller;   // "" for this machine
    std::string address;  // of this server, as the caller named it
  };
  void RegisterRoutes();
  std::string AddressFor(const httplib::Request& request) const;
  std::string Address() const;
  std::string HandleRequest(const Request& request);
  std::string ProcessRequest(const Request& request);
  DailyLimit* LimitFor(const std::string& call);  // null if it stores nothing for long
  void RunHandler(Call& call, const std::string& body);
  void LoadPlayer(Call& call);
  std::string CommitAndReply(Call& call, const std::string& request);
};

static Value Error(int code, const std::string& message) { return Value::Map{{"error", code}, {"message", message}}; }

GameServer::GameServer() = default;
GameServer::~GameServer() { Stop(); }

// Returns the server's address as the caller named it, since pictures and recordings can be reached there, too. A proxy that
// encrypts says so in a header.
std::string GameServer::Running::AddressFor(const httplib::Request& request) const {
  const std::string hostName = request.get_header_value("Host");
  const bool isValidName = !hostName.empty() && hostName.size() < 256 &&
      std::ranges::all_of(hostName, [](char c) { return std::isalnum(uint8_t(c)) || std::strchr(".:-[]", c); });
  if (!isValidName) return Address();
  const bool isEncrypted = request.get_header_value("X-Forwarded-Proto") == "https";
  return (isEncrypted ? "https://" : "http://") + hostName + "/";
}

// Registers the handlers for calls, recorded races, pictures, web pages, bundles, the public key and the changed economy.
void GameServer::Running::RegisterRoutes() {
  http.Put(WireFormat::folder + std::string("v(\\d{1,9})/(\\w{1,60})"),
      [this](const httplib::Request& request, httplib::Response& response) {
        const std::string version = request.matches[1], name = request.matches[2];
        const std::string ownVersion = std::to_string(WireFormat::version);
        std::string reply;
        if (version == ownVersion) {
          const std::string session = request.get_header_value(WireFormat::sessionHeader);
          reply = HandleRequest({name, session, request.body, request.remote_addr, AddressFor(request)});
        } else {
          reply = engine::WriteJson(Error(ErrorCode::SERVER_APP_NEEDS_UPDATING, "this server uses protocol version " + ownVersion));
        }
        response.set_content(reply, WireFormat::contentType);
      });
  http.Get("/recordings/(\\w+)(/player)?", [this](const httplib::Request& request, httplib::Response& response) {
    Transaction transaction(state);
    const std::string recording = FindRecording(transaction, request.matches[1], request.matches[2].matched);
    if (recording.empty()) response.status = 404;
    else response.set_content(recording, "text/plain");
  });
  http.Get("/pictures/([\\w-]+)\\.jpg", [](const httplib::Request& request, httplib::Response& response) {
    const std::string file = PictureFile(request.matches[1]);
    if (engine::AssetPath(file).empty()) response.status = 404;
    else response.set_content(engine::ReadAsset(file), "image/jpeg");
  });
  http.Get("/pages/([a-z]{2})/(\\w+)(/(\\w+))?", [this](const httplib::Request& request, httplib::Response& response) {
    const CallSlots::Slot slot(callSlots, request.remote_addr, "");
    const int garageLevel = std::atoi(request.get_param_value("garage").c_str());
    const std::string page = WebPage(request.matches[1], request.matches[2], request.matches[4], std::clamp(garageLevel, 1, 99));
    if (page.empty()) response.status = 404;
    else response.set_content(page, "text/html; charset=utf-8");
  });
  // The path names a platform, but the archive is the same for all of them.
  http.Get("/bundles/\\w+/([\\w-]+)", [](const httplib::Request& request, httplib::Response& response) {
    const std::string archive = BundleArchive(request.matches[1]);
    if (archive.empty()) response.status = 404;
    else response.set_content(archive, "application/x-tar");
  });
  // Behind a proxy, the game can't compare this key, since the proxy does its own encryption.
  http.Get("/key", [this](const httplib::Request& request, httplib::Response& response) {
    if (!http.encryption || request.has_header("X-Forwarded-For")) response.status = 404;
    else response.set_content(http.encryption->Fingerprint(), "text/plain");
  });
  http.Get(WireFormat::folder + std::string("v\\d+/economy"),
      [this](const httplib::Request&, httplib::Response& response) { response.set_content(state.Economy(), "text/plain"); });
}

// True for requests such as the game sends: without compression or forms, and with short paths. Others could cost the server far
// more than the sender: a small body may decompress to more than fits into memory, and the library can take minutes to parse a
// form, and overflow its stack with a long path.
static bool IsPlausible(const httplib::Request& request) {
  return !request.has_header("Content-Encoding") && !request.is_multipart_form_data() && request.path.size() < 256;
}

void GameServer::Start(int port, const std::string& folder, const std::string& host) {
  Stop();
  auto starting = std::make_unique<Running>();
  starting->state.Load(folder);
  starting->trustsPlayers = trustsPlayers;
  ThrottledHttpServer& http = starting->http;
  if (host != "127.0.0.1") {
    try {
      http.encryption.emplace(starting->state.EncryptionKey());
    } catch (const Database::Error& e) {  // the key can't be stored, and no game knows one yet
      engine::LogWarning(std::string("Game server: connections aren't encrypted, since the key can't be stored: ") + e.what());
    }
  }
  http.set_tcp_nodelay(true);
  http.set_pre_routing_handler([](const httplib::Request& request, httplib::Response& response) {
    if (IsPlausible(request)) return httplib::Server::HandlerResponse::Unhandled;
    response.status = 415;
    return httplib::Server::HandlerResponse::Handled;
  });
  socket_t listeningSocket = -1;
  http.set_socket_options([&](socket_t socket) {  // unlike the library's own options, these fail if another server uses the port
    listeningSocket = socket;
    const int yes = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
  });
  starting->RegisterRoutes();
  starting->host = host;
  if (port == 0) starting->port = http.bind_to_any_port(host);
  else starting->port = http.bind_to_port(host, port) ? port : -1;
  if (starting->port <= 0) throw std::runtime_error("The game server can't listen on port " + std::to_string(port) + " of " + host);
  ::listen(listeningSocket, SOMAXCONN);  // the game opens many connections at once; the library only lets 5 wait
  starting->thread = std::thread([&http] { http.listen_after_bind(); });
  while (!http.is_running()) std::this_thread::yield();
  running = std::move(starting);
}

void GameServer::Stop() {
  if (!running) return;
  running->http.stop();
  running->http.CloseAll();
  running->thread.join();
  running.reset();
}

int GameServer::Port() const { return running ? running->port : 0; }
std::string GameServer::Address() const { return running ? running->Address() + WireFormat::relativeFolder : ""; }
std::string GameServer::Running::Address() const {
  const bool isAnyAddress = host == "0.0.0.0" || host == "::";
  const bool isIPv6 = host.find(':') != host.npos;
  std::string hostName = host;
  if (isAnyAddress) hostName = "127.0.0.1";
  else if (isIPv6) hostName = "[" + host + "]";
  return "http://" + hostName + ":" + std::to_string(port) + "/";
}
std::string GameServer::LastDevice() { return running ? running->state.LastDevice() : ""; }
void GameServer::PassTime(int64_t seconds) {
  if (running) running->clockOffset += seconds;
}

// Carries out a call, from the sealed body to the response's text. No input makes it throw.
std::string GameServer::Running::HandleRequest(const Request& request) {
  const CallSlots::Slot slot(callSlots, request.caller, request.session == WireFormat::noSession ? "" : request.session);
  const std::string& name = request.name;
  Value error;
  try {
    for (int attempt = 1;; ++attempt) {
      // Retries run one at a time, otherwise calls that change the same data would outdate each other endlessly.
      std::unique_lock retryLock(retryMutex, std::defer_lock);
      if (attempt > 1) retryLock.lock();
      try {
        return ProcessRequest(request);
      } catch (const Transaction::Outdated&) {  // another call, perhaps of the player's other device, changed the same data first
        if (attempt == 20) throw std::runtime_error("too many conflicting changes");
      }
    }
  } catch (const Refusal& refusal) {
    engine::LogInfo(
        "Game server: " + name + " refused with error " + std::to_string(refusal.code) + ": " + Printable(refusal.what()));
    error = Error(refusal.code, refusal.what());
    if (!refusal.extra.IsNone()) error.Set("result", Value::Map{{"extra", refusal.extra}});
  } catch (const std::exception& e) {
    engine::LogError("Game server: " + name + " failed: " + Printable(e.what()));
    error = Error(ErrorCode::UNKNOWN_ERROR, e.what());
  }
  return engine::WriteJson(error);
}

DailyLimit* GameServer::Running::LimitFor(const std::string& call) {
  if (call == "storePurchase") return &payments;
  return call == "raceSaveGhost" ? &recordings : nullptr;
}

std::string GameServer::Running::ProcessRequest(const Request& request) {
  Transaction transaction(state);
  // Each call is sealed differently, so identical bytes mean that the game repeats a call whose response got lost.
  const std::string digest = engine::ToHex(engine::Md5(request.name + '/' + request.body));
  const bool hasSession = request.session != WireFormat::noSession;
  if (hasSession && transaction.FindSession(request.session))
    if (const std::string storedReply = transaction.StoredReply(digest); !storedReply.empty()) return storedReply;
  Call call{.name = request.name,
      .now = std::time(nullptr) + clockOffset,
      .transaction = transaction,
      .session = hasSession ? request.session : "",
      .device = transaction.Device(),
      .address = request.address,
      .caller = request.caller,
      .isTrusted = trustsPlayers};
  DailyLimit* const dailyLimit = LimitFor(call.name);
  if (dailyLimit) dailyLimit->Check(request.caller);
  RunHandler(call, request.body);
  const bool isNewPlayer = call.response.Has("newUser");
  if (isNewPlayer) newPlayers.Check(request.caller);
  const std::string reply = CommitAndReply(call, digest);
  if (isNewPlayer) newPlayers.Add(request.caller);
  if (dailyLimit) dailyLimit->Add(request.caller);
  return reply;
}

// True if the parameters aren't too deeply nested to be stored in the player's document, and their integers are exact.
static bool IsSane(const Value& value, int maxDepth = 50) {
  const auto isSane = [=](const Value& child) { return IsSane(child, maxDepth - 1); };
  return maxDepth > 0 && std::abs(value.AsDouble()) <= 0x1p53 && std::ranges::all_of(value.AsList(), isSane) &&
      std::ranges::all_of(value.AsMap(), isSane, [](auto& member) -> const Value& { return member.second; });
}

void GameServer::Running::RunHandler(Call& call, const std::string& body) {
  const CallGroup::Handler handler = CallGroup::Find(call.name);
  if (!handler) throw Refusal(ErrorCode::UNKNOWN_ERROR, "unknown call: " + call.name);
  if (call.name != "sessionInit" && call.name != "sessionLatencyTest") LoadPlayer(call);
  // Limits the number of values, which commas separate: an empty list takes 50 times the memory of its text, and a megabyte of them
  // half a second.
  constexpr size_t maxCommas = 20'000;
  try {
    call.parameters = WireFormat::Open(body, call.session, maxCommas);
  } catch (const std::invalid_argument&) {}  // invalid Base64, which is refused below
  if (!call.parameters.IsMap() || !IsSane(call.parameters))
    throw Refusal(ErrorCode::PARSE_SERVER_DATA_FAILURE, "invalid parameters");
  if (!call.account.IsNone()) CallGroup::BeforeCall(call);
  handler(call);
}

// Only the session identifies the player; parameters that claim something else are ignored.
void GameServer::Running::LoadPlayer(Call& call) {
  if (call.device.empty()) throw Refusal(ErrorCode::SERVER_REQUIRES_INIT, "unknown session");
  call.account = call.transaction.Account(call.transaction.AccountOf(call.device));
  if (call.account.IsNone()) {
    if (!call.name.starts_with("session")) throw Refusal(ErrorCode::ACCOUNT_NOT_LOGGEDIN, "this device has no account yet");
  } else if (call.account["device"].AsText() != call.device && call.name != "sessionActive") {
    throw Refusal(ErrorCode::SESSION_INACTIVE, "the player is logged in on another device");
  }
}

std::string GameServer::Running::CommitAndReply(Call& call, const std::string& request) {
  if (const int64_t id = call.account["userID"].AsLong()) {
    call.transaction.SetAccount(id, std::move(call.account));
    // The game returns it when its next session starts, which shows whether it has missed changes.
    call.response.Set("profileVersion", call.transaction.VersionOf(id));
  }
  // The game unwraps a response whose only member is an object, so there is always more than one member.
  call.response.Set("status", "ok");
  call.response.Set("time", call.now);
  Value envelope = Value::Map{};
  if (call.name == "sessionInit") envelope.Set("s", Value::Map{{"s", call.session}});
  envelope.Set("p", WireFormat::Seal(call.response, call.session));
  std::string text = engine::WriteJson(envelope);

  if (!call.transaction.HasChanged()) return text;
  try {
    const bool canBeRepeated = call.name.starts_with("session");
    call.transaction.Commit(canBeRepeated ? "" : request, text, /*isOptional=*/call.name == "sessionInit");
  } catch (const Database::Error& e) {
    engine::LogError(std::string("Game server: ") + e.what());
    throw Refusal(ErrorCode::SERVER_BUSY, e.IsDiskFull() ? WireFormat::diskFull : WireFormat::notWritable);
  }
  return text;
}

}  // namespace server
