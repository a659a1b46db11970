#pragma once
#include "data/races/DGameMode.h"
#include "engine/core/Value.h"

// How the player stands in a game mode that the server runs: an event, a challenge, a league.
class EventInfo {
 public:
  explicit EventInfo(Row<DGameMode> gameMode) : gameMode(gameMode) {}
  virtual ~EventInfo() = default;
  Row<DGameMode> GameMode() const { return gameMode; }
  const std::string& ID() const { return gameMode->id; }
  virtual void ParseServerData(const engine::Value&) { engine::NotBuilt("EventInfo::ParseServerData"); }

 private:
  Row<DGameMode> gameMode;
};
