#pragma once
#include <iostream>
#include <map>
#include <string>
#include <vector>

// Shared code of those tests in this folder that run only on request. tests/README.md explains their environment variables.

class UserCarData;

// ---- the player's data
// These functions prepare the next launch of the game:
void ContinueGame(const std::string& folder);  // uses a copy of this data folder
void SetClockAhead(int days);                  // simulates that many days without playing
void ContinueSelectedGame();                   // continues the game in VEXA_ROAD_PLAYER, VEXA_ROAD_DAYS later

std::string SelectedGame();                     // returns the folder VEXA_ROAD_PLAYER; throws if it isn't set
void SaveGame(const std::string& folder);       // replaces the contents of a folder with a copy of the current data
bool CanAffordUpgrade(const UserCarData& car);  // true if the player has the cards and the cash for the next upgrade

// ---- pictures
std::string MakeAlbum();  // creates the folder VEXA_ROAD_ALBUM, and returns it; throws if it isn't set

struct PictureSize {
  int width = 0;
  int height = 0;
};
// Returns the size in pixels that VEXA_ROAD_DRAWN specifies, such as "640x360". defaultSize: used if the variable isn't set
PictureSize DrawnSize(const std::string& defaultSize);

// ---- screens and races
bool IsAtHome();  // false while the screen is still changing
bool IsOnRaceScreen();

// Counts the races that the player has driven, whatever their result.
class RaceCounter {
 public:
  bool Update();  // to be called at least once a second; returns true if a race has ended since the last call
  int Count() const { return count; }

 private:
  int count = 0;
  bool isRacing = false;
};

// ---- the log

// Prints the selected lines of a log, each different one once, with its number.
template <class F> void PrintCounted(const std::vector<std::string>& lines, F isSelected) {
  constexpr size_t maxLength = 300;
  std::map<std::string, int> counts;
  for (const std::string& line : lines)
    if (isSelected(line)) ++counts[line.substr(0, maxLength)];
  for (auto& [line, count] : counts) std::cout << count << " x " << line << std::endl;
}
