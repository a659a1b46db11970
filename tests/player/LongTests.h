#pragma once
// Shared code of those tests in this folder that run only on request. tests/README.md explains their environment variables.
#include <cstdio>
#include <iostream>
#include <map>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>
#include "tests/Variables.h"
#include "tests/player/NewPlayer.h"
#include "toolkit/framework/UIScreenManager.h"

// Continues the game of the player in the folder VEXA_ROAD_PLAYER, VEXA_ROAD_DAYS later.
inline void LoadPlayer() {
  const std::string folder = TextVariable("PLAYER");
  if (folder.empty()) throw std::invalid_argument("VEXA_ROAD_PLAYER must name the data folder of a player past the tutorials");
  NewPlayer::CopyData(folder);
  NewPlayer::SetClockAhead(NumberVariable("DAYS", 0));
}

struct PictureSize {
  int width = 0;
  int height = 0;
};
// Returns the size in pixels that VEXA_ROAD_DRAWN specifies, such as "640x360". defaultSize: used if the variable isn't set
inline PictureSize DrawnSize(const std::string& defaultSize) {
  PictureSize size;
  if (std::sscanf(TextVariable("DRAWN", defaultSize).c_str(), "%dx%d", &size.width, &size.height) == 2) return size;
  throw std::invalid_argument("VEXA_ROAD_DRAWN must be a size such as 640x360");
}

inline bool IsOnRaceScreen() { return UIScreenManager::CurrentScreen() == UIScreenType::Game; }

// Counts the races that the player has driven, whatever their result.
class RaceCounter {
 public:
  int races = 0;

  // Called after each frame. Returns true if a race has just ended.
  bool Update() {
    const bool wasRacing = std::exchange(isRacing, IsOnRaceScreen());
    const bool hasEnded = wasRacing && !isRacing;
    races += hasEnded ? 1 : 0;
    return hasEnded;
  }

 private:
  bool isRacing = false;
};

// Prints the selected lines of a log, each different one once, with its number.
template <class F> void PrintCounted(const std::vector<std::string>& lines, F isSelected) {
  constexpr size_t maxLength = 300;
  std::map<std::string, int> counts;
  for (const std::string& line : lines)
    if (isSelected(line)) ++counts[line.substr(0, maxLength)];
  for (auto& [line, count] : counts) std::cout << count << " x " << line << std::endl;
}
