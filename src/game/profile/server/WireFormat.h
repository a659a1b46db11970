#pragma once
#include <string>
#include <string_view>
#include "engine/core/Value.h"

// The protocol between the game and its server. A call is an HTTP PUT to <address>v6/<call> with the session id in a header. The
// body is an encrypted object: the call's parameters, and the device id in "c". The response is a plain JSON object, in which "s"
// stands for the session and "p" for the payload, the call's result:
//   {"s": {"s": "<new session>"}, "p": "<encrypted object>"}                              both are optional
//   {"error": 302, "message": "…", "p": "<encrypted object>", "result": {"extra": …}}     see ErrorCode.h
// A response that starts a session is already encrypted with the new session id.
struct WireFormat {
  static constexpr int version = 6;
  static constexpr const char* folder = "/call/";            // begins the path of each call: "/call/v6/sessionInit"
  static constexpr const char* relativeFolder = folder + 1;  // "call/", after an address that ends in a slash
  static constexpr const char* sessionHeader = "X-Kovra-Session";
  static constexpr const char* noSession = "-";  // value of that header while there is no session
  static constexpr const char* contentType = "application/json";
  static constexpr const char* deviceID = "c";  // parameter of each call

  // The messages with which the error SERVER_BUSY says why the server can't save its files.
  static constexpr const char* diskFull = "the server's disk is full";
  static constexpr const char* notWritable = "the server can't write its files";

  // key: the session's id, "" or "-" while there is none.
  static std::string Seal(const engine::Value& object, std::string_view key);
  // Returns null if the text isn't an encrypted object (wrong key, corrupt), or if the object has more commas than `maxCommas`, by
  // which the server limits the number of values. Throws std::invalid_argument if the text isn't Base64.
  static engine::Value Open(std::string_view text, std::string_view key, size_t maxCommas = std::string_view::npos);
};
