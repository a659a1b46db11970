#pragma once
#include <gtest/gtest.h>
#include <cstdint>
#include <string>
#include <vector>
#include "engine/core/Log.h"
#include "engine/storage/Files.h"
#include "server/GameServer.h"
#include "tests/server/Device.h"

// A test with a running server, and a device that hasn't called it yet.
struct ServerTest : testing::Test {
  using Value = engine::Value;
  static constexpr int64_t hour = 3600;  // s
  static constexpr int64_t day = 24 * hour;
  static constexpr int64_t startingGold = 100;  // gold of a new player

  // Trusted: the server books all rewards that a device reports, so that tests can give players what they need.
  // Limited: it books no more than players can have earned.
  enum class Rewards { Trusted, Limited };

  server::GameServer server;
  Device device{server, "phone"};
  std::vector<std::string> log;  // what the server has logged
  engine::LogListener listener{[this](engine::LogLevel, const std::string& line) { log.push_back(line); }};

  explicit ServerTest(Rewards rewards = Rewards::Trusted) {
    if (rewards == Rewards::Trusted) server.TrustPlayers();
    Restart();
  }
  // Starts the server, which continues with the players that it has stored.
  void Restart() { server.Start(/*port=*/0, engine::Files::DataFolder()); }
  // Checks that the server still answers, and that the player has the gold of a beginner.
  void ExpectUnharmed() { EXPECT_EQ(device.AmountOf("c_Gold"), startingGold); }
};

// Test fixture: a server with a new player.
struct PlayerTest : ServerTest {
  explicit PlayerTest(Rewards rewards = Rewards::Trusted) : ServerTest(rewards) { device.Begin(); }

  // Claims a case for a race that the player has won, and returns the server's answer. The case takes three hours to open.
  //   league   versus league of the race
  Value ClaimWonCase(const std::string& league = "") {
    return device.Call(
        "caseSetPending", {{"caseID", "Common"}, {"caseType", "Common"}, {"caseCategory", "slot"}, {"caseLeague", league}});
  }
  // Does the same, and returns the id of the case.
  std::string WinCase(const std::string& league = "") { return ClaimWonCase(league)["pendingCases"].AsMap().begin()->first; }
  Value PutIntoSlot(const std::string& wonCase) { return device.Call("caseSetSlot", {{"pendingCaseID", wonCase}}); }
};
