#pragma once
#include <cstdint>
#include <string>
#include "engine/core/Value.h"

// Starts the game and opens one of its screens, as a player would. PlacesTest.cpp describes the texts of conditions and steps.
namespace places {

struct Conditions {
  // s since 1970: 12:55 on a Wednesday in 2030, so that everything that changes daily is the same in each run. The game's clock is
  // set in whole hours, so it shows a time between 11:55 and 12:55.
  int64_t time = 1'894'193'700;
  std::string tutorialProgress;  // such as "VersusRace1=1"
  engine::Value players;         // the stored data of the server
};

std::string Folder();  // path of the folder with the snapshots
Conditions ParseConditions(const std::string& text);
void Launch(const Conditions& conditions);  // starts the game as the player that the conditions describe, and waits for a screen
void PerformStep(const std::string& step);

}  // namespace places
