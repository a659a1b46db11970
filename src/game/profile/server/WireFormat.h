#pragma once
#include <string>
#include <string_view>
#include "engine/core/Value.h"

// The protocol between the game and its server. A call is an HTTP PUT to /call/v6/<call> with the session id in a header. The
// body is an encrypted object: the call's parameters, and the device id in "c". The response is a plain JSON object, in which "s"
// stands for the session and "p" for the payload, the call's result:
//   {"s": {"s": "<new session>"}, "p": "<encrypted object>"}                              both are optional
//   {"error": 302, "message": "…", "p": "<encrypted object>", "result": {"extra": …}}     see ErrorCode.h
// A response that starts a session is already encrypted with the new session id.
struct WireFormat {
  static constexpr int version = 6;
  static constexpr const char* folder = "/call/";
  static constexpr const char* relativeFolder = "call/";  // the same folder, to add to an address that ends in a slash
  static constexpr const char* sessionHeader = "X-Kovra-Session";
  static constexpr const char* noSession = "-";  // value of that header while there is no session
  static constexpr const char* contentType = "application/json";
  static constexpr const char* deviceID = "c";  // parameter of each call

  // key: the session's id, "" or "-" while there is none.
  static std::string Seal(const engine::Value& object, std::string_view key);
  // maxCommas: limits the number of values in the object, so that a call can't use up the server's memory. Returns null if the
  // object exceeds it, the key is wrong or the text is damaged. Throws std::invalid_argument if the text isn't Base64.
  static engine::Value Open(std::string_view text, std::string_view key, size_t maxCommas = std::string_view::npos);
};
