#pragma once
#include <concepts>
#include <functional>
#include <string>
#include <utility>
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/WireFormat.h"
#include "server/GameServer.h"
#include "tests/Httplib.h"

// Calls a server over HTTP and remembers its session, like the game.
//   client.Call("profileSetName", {{"firstID", 1}, {"lastID", 2}})["displayName"]
class ServerClient {
 public:
  using Value = engine::Value;

  // deviceId: by which the server recognises the player
  ServerClient(const server::GameServer& server, std::string deviceId)
      : ServerClient([&server] { return server.Port(); }, std::move(deviceId)) {}
  // port: returns the server's current port, which changes when the server restarts
  ServerClient(std::function<int()> port, std::string deviceId) : port(std::move(port)), deviceId(std::move(deviceId)) {}

  // Makes a call, and returns the data of the server's answer; none if the server refuses the call.
  Value Call(const std::string& name, const Value::Map& parameters = {}) { return Send(name, Sealed(parameters)); }
  // A template, so that braces always stand for a map.
  template <std::same_as<Value> V> Value Call(const std::string& name, const V& parameters) {
    return Call(name, parameters.AsMap());
  }

  // ---- the result of the last call
  int error = ErrorCode::SUCCESS;
  std::string message;  // describes the error
  Value extra;          // details of the error

  // ---- the connection
  std::string host = "127.0.0.1";  // the server's address
  std::string session;             // id of the session; "" before the first call of "sessionInit"
  // What a proxy in front of the server reports:
  std::string scheme = "http";  // "https" if the client has called the proxy with encryption
  std::string from;             // the client's address; "" without a proxy

  // ---- the steps of a call, for tests that repeat or damage calls
  static std::string PathOf(const std::string& call) {
    return WireFormat::folder + ("v" + std::to_string(WireFormat::version) + "/") + call;
  }
  // Returns the encrypted parameters of a call.
  std::string Sealed(Value::Map parameters) const {
    parameters[WireFormat::deviceID] = deviceId;
    return WireFormat::Seal(parameters, session);
  }
  Value Send(const std::string& call, const std::string& sealedParameters) {
    httplib::Client client(host, port());
    client.set_tcp_nodelay(true);
    client.set_read_timeout(9);  // s; a busy machine may be slow, but no call may take as long as SQLite's timeout (10 s)
    const httplib::Headers headers = {{WireFormat::sessionHeader, session.empty() ? WireFormat::noSession : session},
        {"X-Forwarded-Proto", scheme}, {"X-Forwarded-For", from}};
    const auto response = client.Put(PathOf(call), headers, sealedParameters, WireFormat::contentType);
    if (!response || response->status != 200) {
      error = ErrorCode::CALL_ERROR_ID_HTTP_RESPONSE;
      return nullptr;
    }
    return Open(engine::ReadJson(response->body));
  }

 private:
  // Takes the session and the error from a response, and returns its data.
  Value Open(const Value& response) {
    error = response.Has("error") ? response["error"].AsInt() : ErrorCode::SUCCESS;
    message = response["message"].AsText();
    extra = response["result"]["extra"];
    if (response["s"]["s"].IsText()) session = response["s"]["s"].AsText();
    return response.Has("p") ? WireFormat::Open(response["p"].AsText(), session) : Value();
  }

  const std::function<int()> port;
  const std::string deviceId;
};

// Returns the parameters of a call, with others added or replaced.
inline engine::Value::Map With(engine::Value::Map parameters, const engine::Value::Map& others) {
  for (auto& [key, value] : others) parameters[key] = value;
  return parameters;
}
