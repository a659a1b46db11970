#pragma once
#include <string>
#include <string_view>
#include "engine/core/Value.h"

// The protocol between the game and its server. A call is an HTTP PUT to <address>v6/<call> with the session id in a header. The
// body is an encrypted object: the call's parameters, and the device id in "c". The response is a plain JSON object:
//   {"s": {"s": "<new session>"}, "p": "<encrypted object>"}                              both are optional
//   {"error": 302, "message": "…", "p": "<encrypted object>", "result": {"extra": …}}     see ErrorCode.h
// A response that starts a session is already encrypted with the new session id.
struct WireFormat {
  static constexpr int version = 6;
  // Messages of SERVER_BUSY if the server can't save its files.
  static constexpr const char *diskFull = "the server's disk is full", *notWritable = "the server can't write its files";
  static constexpr const char *folder = "/call/", *sessionHeader = "X-Kovra-Session", *noSession = "-",
                              *contentType = "application/json";
  static constexpr const char* relativeFolder = folder + 1;  // "call/", after an address that ends in a slash

  // key: the session's id, "" or "-" while there is none.
  static std::string Seal(const engine::Value& object, std::string_view key);
  // Returns null if the text isn't an encrypted object (wrong key, corrupt), or if it has more than maxCommas, with which the
  // server limits the size of what it parses. Throws std::invalid_argument if it isn't Base64.
  static engine::Value Open(std::string_view text, std::string_view key, size_t maxCommas = std::string_view::npos);
};
