// All numbers are chosen so that the evenings look like those of a person.
#include "tests/player/Preferences.h"
#include <algorithm>
#include "game/data/cars/DCar.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/player/LongTests.h"

static constexpr float always = 20;    // the player presses the element first
static constexpr float rarely = .05f;  // the player presses the element only if nothing else leads on
static constexpr float never = 0;

// Interest in elements by a part of their name. The first match counts.
static constexpr std::pair<const char*, float> interests[] = {
    // Elements that cost real money or change the settings
    {"$", never},  // a price
    {"Settings", never},
    {"StorePracticeSheet/Panel", never},
    {"ConfirmPurchase", never},
    {"GoldPurchasePopup/Panel/NoButton", always},
    {"GoldPurchase", never},
    // Elements that cost gold
    {"OpenNowPanel", rarely},
    {"OwnSlots", rarely},
    // Elements that lead to the next reward or race
    {"Claim", always},
    {"\"Open\"", always},
    {"StartButton", always},
    {"GaragePurchasePopup/Panel/PurchaseButton", always},
    {"MissionPopup/Panel/List", 10},
    {"Popups/Garage_Car/GarageCarPopup/Modal", .2f},
    {"ButtonRace", 8},
    {"ButtonRetry", .4f},
    // Elements that distract from playing
    {"/Modal", rarely},
    {"Customi", rarely},  // "Customise" and "Customize"
    {"HomeStoreModule", rarely},
    {"RepairInfo", rarely},
    {"Share", rarely},
    {"InfoButton", rarely},
    {"PerksButton", rarely},
    {"Filter/", rarely},
    {"objective/", rarely},
    {"ShopButton", rarely},
    {"PlusButton", rarely},
    {"Crews", rarely},
    {"(further)", rarely},
    // All other elements of popups, during any activity
    {"Popups/", 1},
};

static bool HasText(const std::string& element, const std::string& text) { return element.ends_with("\"" + text + "\""); }

// ---- the garage

static bool HasUpgrade() {
  return std::ranges::any_of(Garage().StoredCars(), [](auto& car) { return CanAffordUpgrade(*car.second); });
}

static bool IsUpgradableCar(const std::string& element) {
  return std::ranges::any_of(Garage().StoredCars(),
      [&](auto& car) { return CanAffordUpgrade(*car.second) && HasText(element, car.second->DCar()->Name()); });
}

static float InterestInCarList(const std::string& element, bool wantsUpgrade) {
  constexpr float otherCar = .02f;
  if (!wantsUpgrade) return otherCar;
  if (element.ends_with("(further)")) return 10;
  return IsUpgradableCar(element) ? always : otherCar;
}

// ---- events

static bool IsNextRaceOfSeries(const std::string& element) {
  return std::ranges::any_of(Progress().GetEventsOfType(eGameMode::SpecialEvent), [&](auto& event) {
    const auto series = Progress().GetSpecialEventInfo(event.second->GameMode());
    return series && series->CurrentRace() && HasText(element, series->CurrentRace()->NameSplit());
  });
}

// ---- all elements

void Preferences::ChooseActivity(std::mt19937& random) {
  static constexpr const char* activities[] = {
      "Missions", "Missions", "Missions", "Versus", "Versus", "Events"};  // frequent activities are listed several times
  const bool upgradesCar = HasUpgrade() && random() % 2 == 1;
  activity = upgradesCar ? "Garage" : activities[random() % std::size(activities)];
  const bool isLocked = activity == "Missions" && !UserTutorialData::AreMissionsUnlocked();
  if (isLocked) activity = "Versus";  // versus races unlock the missions
}

float Preferences::InterestIn(const std::string& element) const {
  const auto has = [&](const std::string& part) { return element.find(part) != element.npos; };
  const bool isNothingLeftToUpgrade = activity == "Garage" && !HasUpgrade();
  const std::string goal = isNothingLeftToUpgrade ? "Missions" : activity;

  // Elements that depend on the player's cars and progress
  if (has("MissionPopup/Panel/List") && has(" Event\"")) return 5;  // completed in the Events tab; other missions come first
  if (has("HomeGarageGridModule")) return InterestInCarList(element, /*wantsUpgrade=*/goal == "Garage");
  if (has("BaseLevelItem")) return IsNextRaceOfSeries(element) ? always : .1f;
  if (has("ButtonUpgrade")) return goal == "Garage" ? 7 : .3f;  // a series may require an upgrade

  for (auto& [part, interest] : interests)
    if (has(part)) return interest;

  // Tabs and panels of the home screen
  if (has(goal)) return 10;
  if (has("HomeRaceModule") && goal != "Versus") return rarely;
  return has("MainNav/") ? .3f : 1;
}
