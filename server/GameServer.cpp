#include "server/GameServer.h"
#include <atomic>
#include <mutex>
#include <thread>
#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/net/Ciphers.h"
#include "profile/server/WireFormat.h"
#include "server/Bundles.h"
#include "server/Call.h"
#include "server/Connections.h"
#include "server/State.h"
#include "server/calls/Recordings.h"

namespace server {

static constexpr size_t largestRequest = 16 << 20;  // bytes; recorded races are the largest
static constexpr size_t answersKept = 8;            // per session

struct GameServer::Running {
  Connections http;
  std::thread thread;
  int port = 0;
  std::mutex oneAtATime;  // calls
  State state;
  std::atomic<int64_t> ahead = 0;  // seconds

  void Listen();
  std::string Answer(const std::string& name, const std::string& session, const std::string& body);
  void CarryOut(Call& call, const std::string& body);
  void FindPlayer(Call& call);
  std::string Reply(Call& call, const std::string& request);
};

static Value Error(int code, const std::string& message) { return Value::Map{{"error", code}, {"message", message}}; }

GameServer::GameServer() = default;
GameServer::~GameServer() { Stop(); }

// What can be asked for: calls, recorded races, pictures, bundles, and the numbers of the game that were changed.
void GameServer::Running::Listen() {
  http.Put(
      WireFormat::folder + std::string("v(\\d+)/(\\w+)"), [this](const httplib::Request& request, httplib::Response& response) {
        const std::string version = request.matches[1], name = request.matches[2];
        const std::string answer = version == std::to_string(WireFormat::version)
            ? Answer(name, request.get_header_value(WireFormat::sessionHeader), request.body)
            : engine::WriteJson(
                  Error(ErrorCode::SERVER_APP_NEEDS_UPDATING, "this server speaks version " + std::to_string(WireFormat::version)));
        response.set_content(answer, WireFormat::contentType);
      });
  http.Get("/recordings/(\\w+)", [this](const httplib::Request& request, httplib::Response& response) {
    const std::string recording = ReadRecording(state.Folder(), request.matches[1]);
    if (recording.empty()) response.status = 404;
    else response.set_content(recording, "text/plain");
  });
  http.Get("/pictures/([\\w-]+)\\.jpg", [](const httplib::Request& request, httplib::Response& response) {
    const std::string file = PictureFile(request.matches[1]);
    if (engine::AssetPath(file).empty()) response.status = 404;
    else response.set_content(engine::ReadAsset(file), "image/jpeg");
  });
  // for each platform the same
  http.Get("/bundles/\\w+/([\\w-]+)", [](const httplib::Request& request, httplib::Response& response) {
    const std::string archive = BundleArchive(request.matches[1]);
    if (archive.empty()) response.status = 404;
    else response.set_content(archive, "application/x-tar");
  });
  http.Get(WireFormat::folder + std::string("v\\d+/economy"),
      [this](const httplib::Request&, httplib::Response& response) { response.set_content(state.Economy(), "text/plain"); });
}

void GameServer::Start(int port, const std::string& folder) {
  Stop();
  auto starting = std::make_unique<Running>();
  starting->state.Load(folder);
  httplib::Server& http = starting->http;
  http.set_tcp_nodelay(true);
  http.set_payload_max_length(largestRequest);
  http.set_pre_routing_handler([](const httplib::Request& request, httplib::Response& response) {
    if (!request.has_header("Content-Encoding")) return httplib::Server::HandlerResponse::Unhandled;
    response.status = 415;  // the game packs nothing, and a small text may unpack to more than there is memory
    return httplib::Server::HandlerResponse::Handled;
  });
  socket_t listening = -1;
  http.set_socket_options([&](socket_t socket) {  // not a port that another server has
    const int yes = 1;
    setsockopt(listening = socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
  });
  starting->Listen();
  starting->port = port ? (http.bind_to_port("127.0.0.1", port) ? port : -1) : http.bind_to_any_port("127.0.0.1");
  if (starting->port <= 0) throw std::runtime_error("The game server can't have port " + std::to_string(port));
  ::listen(listening, 64);  // the game calls from many connections at once; the library lets 5 wait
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
std::string GameServer::Address() const { return "http://127.0.0.1:" + std::to_string(Port()) + WireFormat::folder; }
void GameServer::PassTime(int64_t seconds) {
  if (running) running->ahead += seconds;
}

// One call, from the sealed body to the answer's text. Nothing that is sent makes it throw.
std::string GameServer::Running::Answer(const std::string& name, const std::string& session, const std::string& body) {
  std::lock_guard lock(oneAtATime);
  // Every call is sealed anew, so the same bytes are a call that was sent again since its answer got lost.
  const std::string request = engine::ToHex(engine::Md5(name + '/' + body));
  if (const auto* open = state.FindSession(session)) {
    for (auto& answered : open->answered)
      if (answered.request == request) return answered.reply;
  }
  Call call{.name = name,
      .now = std::time(nullptr) + ahead,
      .state = state,
      .session = session == WireFormat::noSession ? "" : session,
      .address = "http://127.0.0.1:" + std::to_string(port) + "/"};
  Value error;
  try {
    CarryOut(call, body);
    return Reply(call, request);
  } catch (const Refusal& refusal) {
    engine::LogInfo("Game server: " + name + " refused with " + std::to_string(refusal.code) + ": " + refusal.what());
    error = Error(refusal.code, refusal.what());
    if (!refusal.extra.IsNone()) error.Set("result", Value::Map{{"extra", refusal.extra}});
  } catch (const std::exception& e) {
    engine::LogError("Game server: " + name + " failed: " + e.what());
    error = Error(ErrorCode::UNKNOWN_ERROR, e.what());
  }
  return engine::WriteJson(error);
}

void GameServer::Running::CarryOut(Call& call, const std::string& body) {
  const Family::Does does = Family::Find(call.name);
  if (!does) throw Refusal(ErrorCode::UNKNOWN_ERROR, "there is no call " + call.name);
  try {
    call.sent = WireFormat::Open(body, call.session);
  } catch (const std::invalid_argument&) {}  // no Base64
  if (!call.sent.IsMap()) throw Refusal(ErrorCode::PARSE_SERVER_DATA_FAILURE, "its parameters can't be read");
  if (call.name != "sessionInit" && call.name != "sessionLatencyTest") FindPlayer(call);
  if (!call.account.IsNone()) Family::Before(call);
  does(call);
}

// The session alone tells who plays; what the parameters say of it counts nothing.
void GameServer::Running::FindPlayer(Call& call) {
  const auto* open = state.FindSession(call.session);
  if (!open) throw Refusal(ErrorCode::SERVER_REQUIRES_INIT, "the session is unknown");
  call.device = open->device;
  call.account = state.Account(state.AccountOf(call.device));
  if (call.account.IsNone()) {
    if (!call.name.starts_with("session")) throw Refusal(ErrorCode::ACCOUNT_NOT_LOGGEDIN, "this device has no player yet");
  } else if (call.account["device"].AsText() != call.device && call.name != "sessionActive") {
    throw Refusal(ErrorCode::SESSION_INACTIVE, "the player plays on another device");
  }
}

std::string GameServer::Running::Reply(Call& call, const std::string& request) {
  // A payload with a single object would lose that object's name.
  call.answer.Set("status", "ok");
  call.answer.Set("time", call.now);
  Value reply = Value::Map{};
  if (call.name == "sessionInit") reply.Set("s", Value::Map{{"s", call.session}});
  reply.Set("p", WireFormat::Seal(call.answer, call.session));
  std::string text = engine::WriteJson(reply);

  if (const int64_t id = call.account["userID"].AsLong()) state.Keep(id, std::move(call.account));
  if (!state.HasChanged()) return text;
  auto* open = call.name.starts_with("session") ? nullptr : state.FindSession(call.session);  // those can be repeated as it is
  if (open) {
    open->answered.push_back({request, text});
    if (open->answered.size() > answersKept) open->answered.pop_front();
  }
  try {
    state.Save();
  } catch (const std::exception& e) {
    if (open) open->answered.pop_back();
    const bool isFull = std::string_view(e.what()).ends_with("Disk full");
    throw Refusal(ErrorCode::SERVER_BUSY, isFull ? WireFormat::diskFull : WireFormat::notWritable);
  }
  return text;
}

}  // namespace server
