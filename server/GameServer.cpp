#include "server/GameServer.h"
#include <optional>
#include <thread>
#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "game/profile/server/WireFormat.h"
#include "server/Bundles.h"
#include "server/Call.h"
#include "server/CallProcessor.h"
#include "server/CallSlots.h"
#include "server/ThrottledHttpServer.h"
#include "server/Transaction.h"
#include "server/WebPages.h"
#include "server/calls/Recordings.h"

namespace server {

using httplib::Request, httplib::Response;

// The parts of a server that runs. Stop destroys them.
struct GameServer::Running {
  explicit Running(bool trustsPlayers) : calls(state, trustsPlayers) {}

  void UseExclusivePort();
  void Listen(int wantedPort, const std::string& address);
  std::string BaseUrl() const;  // "http://127.0.0.1:8147/"
  std::string AddressFor(const Request& request) const;

  // ---- routes
  void RegisterRoutes();
  void RegisterCalls();
  void RegisterDownloads();
  std::string HandleCall(const Request& request);

  ThrottledHttpServer http;
  std::thread thread;
  int port = 0;
  socket_t listeningSocket = -1;
  std::string host;  // address at which the server listens
  State state;
  CallProcessor calls;
  CallSlots callSlots{64};  // calls at once; most of them wait for the disk
};

// ---- starting and stopping

GameServer::GameServer() = default;
GameServer::~GameServer() { Stop(); }

void GameServer::Start(int port, const std::string& folder, const std::string& host) {
  Stop();
  auto starting = std::make_unique<Running>(trustsPlayers);
  starting->state.Load(folder);
  const bool canOthersCall = host != "127.0.0.1";
  if (canOthersCall) {
    try {
      starting->http.encryption.emplace(starting->state.EncryptionKey());
    } catch (const Database::Error& e) {  // no game knows a key that was never stored, so all games connect without encryption
      engine::LogWarning(std::string("Game server: connections aren't encrypted, since the key can't be stored: ") + e.what());
    }
  }
  starting->RegisterRoutes();
  starting->Listen(port, host);
  running = std::move(starting);
}

// Makes Listen fail if another server uses the port. With the library's own options, both would get a part of the connections.
void GameServer::Running::UseExclusivePort() {
  http.set_socket_options([this](socket_t socket) {
    listeningSocket = socket;
    const int yes = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
  });
}

void GameServer::Running::Listen(int wantedPort, const std::string& address) {
  host = address;
  http.set_tcp_nodelay(true);
  UseExclusivePort();
  if (wantedPort == 0) port = http.bind_to_any_port(host);
  else port = http.bind_to_port(host, wantedPort) ? wantedPort : -1;
  if (port <= 0) throw std::runtime_error("The game server can't listen on port " + std::to_string(wantedPort) + " of " + host);
  ::listen(listeningSocket, SOMAXCONN);  // the game opens many connections at once, but the library's queue only holds 5
  thread = std::thread([this] { http.listen_after_bind(); });
  while (!http.is_running()) std::this_thread::yield();
}

void GameServer::Stop() {
  if (!running) return;
  running->http.stop();
  running->http.StopReceiving();
  running->thread.join();
  running.reset();
}

// ---- address

int GameServer::Port() const { return running ? running->port : 0; }
std::string GameServer::Address() const { return running ? running->BaseUrl() + WireFormat::relativeFolder : ""; }

std::string GameServer::Running::BaseUrl() const {
  const bool isAnyAddress = host == "0.0.0.0" || host == "::";
  const bool isIPv6 = host.find(':') != host.npos;
  std::string hostName = host;
  if (isAnyAddress) hostName = "127.0.0.1";
  else if (isIPv6) hostName = "[" + host + "]";
  return "http://" + hostName + ":" + std::to_string(port) + "/";
}

// Returns the server's address as the caller named it. Links to pictures and recordings use this address, since the caller can
// reach it. A proxy that encrypts says so in a header.
std::string GameServer::Running::AddressFor(const Request& request) const {
  const std::string hostName = request.get_header_value("Host");
  const bool isValidName = !hostName.empty() && hostName.size() < 256 &&
      std::ranges::all_of(hostName, [](char c) { return std::isalnum(uint8_t(c)) || std::strchr(".:-[]", c); });
  if (!isValidName) return BaseUrl();
  const bool isEncrypted = request.get_header_value("X-Forwarded-Proto") == "https";
  return (isEncrypted ? "https://" : "http://") + hostName + "/";
}

// ---- what the server answers

// Returns true for requests such as the game sends: without compression or forms, and with short paths. Others could cost the
// server far more than the sender: a small body may decompress to more than fits into memory, and the library can take minutes to
// parse a form, and overflow its stack with a long path.
static bool IsPlausible(const Request& request) {
  return !request.has_header("Content-Encoding") && !request.is_multipart_form_data() && request.path.size() < 256;
}

// Responds with this content, or with "not found" if it is empty.
static void Respond(Response& response, const std::string& content, const char* type) {
  if (content.empty()) response.status = 404;
  else response.set_content(content, type);
}

void GameServer::Running::RegisterRoutes() {
  http.set_pre_routing_handler([](const Request& request, Response& response) {
    if (IsPlausible(request)) return httplib::Server::HandlerResponse::Unhandled;
    constexpr int unsupportedMediaType = 415;  // also sent for long paths, since the game never causes this error
    response.status = unsupportedMediaType;
    return httplib::Server::HandlerResponse::Handled;
  });
  RegisterCalls();
  RegisterDownloads();
}

void GameServer::Running::RegisterCalls() {
  http.Put(WireFormat::folder + std::string("v(\\d{1,9})/(\\w{1,60})"),
      [this](const Request& request, Response& response) { response.set_content(HandleCall(request), WireFormat::contentType); });
  http.Get(WireFormat::folder + std::string("v\\d+/economy"),
      [this](const Request&, Response& response) { response.set_content(state.Economy(), "text/plain"); });
  // Answers with the fingerprint of the server's key, by which games recognise the server. Behind a proxy there is none, since the
  // proxy encrypts with a key of its own.
  http.Get("/key", [this](const Request& request, Response& response) {
    const bool isUsable = http.encryption && !request.has_header("X-Forwarded-For");
    Respond(response, isUsable ? http.encryption->Fingerprint() : "", "text/plain");
  });
}

void GameServer::Running::RegisterDownloads() {
  // Players get their own recordings without "/player": under the name of one of the game's drivers.
  http.Get("/recordings/(\\w+)(/player)?", [this](const Request& request, Response& response) {
    const std::string id = request.matches[1];
    const auto driver = request.matches[2].matched ? RecordedDriver::Player : RecordedDriver::Substitute;
    Transaction transaction(state);
    Respond(response, FindRecording(transaction, id, driver), "text/plain");
  });
  http.Get("/pictures/([\\w-]+)\\.jpg", [](const Request& request, Response& response) {
    const std::string file = Call::PictureFile(request.matches[1]);
    Respond(response, engine::AssetPath(file).empty() ? "" : engine::ReadAsset(file), "image/jpeg");
  });
  // For example, "/pages/en/help/cases?garage=3"
  http.Get("/pages/([a-z]{2})/(\\w+)(/(\\w+))?", [this](const Request& request, Response& response) {
    const std::string language = request.matches[1], page = request.matches[2], article = request.matches[4];
    const int garageLevel = std::clamp(std::atoi(request.get_param_value("garage").c_str()), 1, 99);
    const CallSlots::Slot slot(callSlots, request.remote_addr, /*session=*/"");  // calculating the odds of cases takes long
    Respond(response, WebPage(language, page, article, garageLevel), "text/html; charset=utf-8");
  });
  // The path names a platform, but the archive is the same for all of them.
  http.Get("/bundles/\\w+/([\\w-]+)", [](const Request& request, Response& response) {
    Respond(response, BundleArchive(request.matches[1]), "application/x-tar");
  });
}

std::string GameServer::Running::HandleCall(const Request& request) {
  const std::string version = request.matches[1], name = request.matches[2];
  const std::string ownVersion = std::to_string(WireFormat::version);
  if (version != ownVersion)
    return CallProcessor::ErrorReply(ErrorCode::SERVER_APP_NEEDS_UPDATING, "this server uses protocol version " + ownVersion);
  std::string session = request.get_header_value(WireFormat::sessionHeader);
  if (session == WireFormat::noSession) session = "";
  const CallSlots::Slot slot(callSlots, request.remote_addr, session);
  return calls.Process(
      {.name = name, .session = session, .body = request.body, .caller = request.remote_addr, .address = AddressFor(request)});
}

std::string GameServer::LastDevice() { return running ? running->state.LastDevice() : ""; }

void GameServer::PassTime(int64_t seconds) {
  if (running) running->calls.PassTime(seconds);
}

}  // namespace server
