#pragma once
#include <cstdint>
#include <string>
#include "engine/core/Value.h"

// Starts the game and opens one of its screens, as a player would. PlacesTest.cpp describes the texts of conditions and steps.
// Launch and PerformStep throw an exception if the game doesn't react as expected.
namespace places {

struct Conditions {
  // Start of the game in s since 1970: 12:55 on a Wednesday in 2030. It is fixed, so that everything that changes daily is the same
  // in each run.
  int64_t time = 1'894'193'700;
  std::string tutorialProgress;  // such as "VersusRace1=1"; "" if all tutorials are complete
  engine::Value players;         // the stored data of the server
};

std::string Folder();  // path of the folder with the snapshots
Conditions ParseConditions(const std::string& text);
void Launch(const Conditions& conditions);  // starts the game, and waits for its first screen
void PerformStep(const std::string& step);

}  // namespace places
