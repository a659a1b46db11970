#include "tests/player/LongTests.h"
#include <cstdio>
#include <filesystem>
#include <stdexcept>
#include "engine/core/Option.h"
#include "engine/storage/Files.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "tests/Variables.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

// ---- the player's data

void ContinueGame(const std::string& folder) {
  constexpr auto options = std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing;
  std::filesystem::copy(folder, Files::DataFolder(), options);
}

void SetClockAhead(int days) {
  const std::string hours = std::to_string(24 * days);
  const char* const arguments[] = {"test-player", "--later", hours.c_str()};
  Option::Parse(int(std::size(arguments)), arguments);
}

void SaveGame(const std::string& folder) {
  Files::Delete(folder);
  std::filesystem::copy(Files::DataFolder(), folder, std::filesystem::copy_options::recursive);
}

std::string SelectedGame() {
  const std::string folder = TextVariable("PLAYER");
  if (folder.empty()) throw std::invalid_argument("VEXA_ROAD_PLAYER must name the data folder of a player past the tutorials");
  return folder;
}

void ContinueSelectedGame() {
  ContinueGame(SelectedGame());
  SetClockAhead(NumberVariable("DAYS", 0));
}

bool CanAffordUpgrade(const UserCarData& car) {
  return car.CanCarBeUpgraded() && DUpgradeData::GetUpgradeCost(car.DCar(), car.GetUpgradeLevel()) <= Storage::User().Cash();
}

// ---- pictures

std::string MakeAlbum() {
  const std::string folder = TextVariable("ALBUM");
  if (folder.empty()) throw std::invalid_argument("VEXA_ROAD_ALBUM must name a folder");
  Files::MakeFolder(folder);
  return folder;
}

PictureSize DrawnSize(const std::string& defaultSize) {
  PictureSize size;
  if (std::sscanf(TextVariable("DRAWN", defaultSize).c_str(), "%dx%d", &size.width, &size.height) == 2) return size;
  throw std::invalid_argument("VEXA_ROAD_DRAWN must be a size such as 640x360");
}

// ---- screens and races

bool IsAtHome() { return UIScreenManager::CurrentScreen() == UIScreenType::Home && !UIScreenManager::Transitioning(); }
bool IsOnRaceScreen() { return UIScreenManager::CurrentScreen() == UIScreenType::Game; }

bool RaceCounter::Update() {
  const bool wasRacing = std::exchange(isRacing, IsOnRaceScreen());
  const bool hasEnded = wasRacing && !isRacing;
  if (hasEnded) ++count;
  return hasEnded;
}
