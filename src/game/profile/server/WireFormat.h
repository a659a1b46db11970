#pragma once
#include "engine/core/Value.h"

// What the game and its server have in common. A call is an HTTP PUT to <address>v6/<call>, its session in a header. The body
// is a sealed object: the call's parameters, and in "c" the device. The answer is a plain JSON object:
//   {"s": {"s": "<new session>"}, "p": "<sealed object>"}                              both may be left out
//   {"error": 302, "message": "…", "p": "<sealed object>", "result": {"extra": …}}     see ErrorCode.h
// An answer that opens a session is sealed with the new id already.
struct WireFormat {
  static constexpr int version = 6;
  // The messages of a SERVER_BUSY when nothing can be stored
  static constexpr const char *diskFull = "the server's disk is full", *notWritable = "the server can't write its files";
  static constexpr const char *folder = "/call/", *sessionHeader = "X-Kovra-Session", *noSession = "-",
                              *contentType = "application/json";

  // key: the session's id, "" or "-" while there is none.
  static std::string Seal(const engine::Value& object, std::string_view key);
  // None when it holds no object (another key, damage), or more commas than that; std::invalid_argument for what isn't Base64.
  static engine::Value Open(std::string_view text, std::string_view key, size_t mostCommas = std::string_view::npos);
};
