#pragma once
#include <gtest/gtest.h>
#include <cstdint>
#include <string>
#include <utility>
#include "tests/server/ServerClient.h"

// A player's device, with functions for calls that many tests need.
class Device : public ServerClient {
 public:
  using ServerClient::ServerClient;

  // ---- the player
  static constexpr int playersAge = 30;
  // Creates a new player, and returns the whole profile. language: of the game
  Value Begin(const std::string& language = "en") {
    Call("sessionInit", {{"l", language}});
    return Call("sessionGuest", {{"age", playersAge}, {"consentedToTerms", 1}});
  }
  // Returns how much the player owns: "c_Cash", "c_Gold", or "u_civic" for the cards of a car.
  int64_t AmountOf(const std::string& item) { return Call("profileGetInventory")["items"][item].AsLong(); }
  // Reports that the player has earned this amount. Only servers that trust their players believe every report.
  void Give(const std::string& item, int64_t amount) { Call("profileUpdateInventory", {{"items", Value::Map{{item, amount}}}}); }
  // Pays for a product of the store with real money. payment: its id
  Value Buy(const std::string& sku, const std::string& payment) { return Call("storePurchase", Purchase(sku, payment)); }
  static Value::Map Purchase(const std::string& sku, const std::string& payment) {
    return {{"sku", sku}, {"transactionId", payment}, {"receipt", "practice " + sku + " " + payment}};
  }

  // ---- cars
  static constexpr int civicStrength = 325;  // performance index of a civic without upgrades
  static constexpr int highestLevel = 19;    // of a car's upgrades

  // Gives the player a car, and returns its id.
  std::string AddCar(const std::string& model, int strength = civicStrength) {
    return Call("carAdd", {{"carName", model}, {"carDisplay", "Car=" + model}, {"pi", strength}})["carID"].AsText();
  }
  // Upgrades a car to this level. price: as changes of items, such as {{"c_Cash", -1500}, {"u_civic", -5}}
  void Upgrade(const std::string& carID, int level, Value::Map price, int newStrength = civicStrength) {
    const int tenThousandths = level * 10'000 / highestLevel;  // of all upgrades
    Call("carUpgrade",
        {{"carID", carID}, {"carUpgrade", tenThousandths}, {"carUpgradeLevel", level}, {"pi", newStrength},
            {"items", std::move(price)}});
  }
  void UpgradeFully(const std::string& carID, const std::string& model) {
    constexpr int cash = 1'000'000, cards = 1000;  // more than any level costs
    Give("c_Cash", highestLevel * cash);
    Give("u_" + model, highestLevel * cards);
    for (int level = 1; level <= highestLevel; ++level) {
      Upgrade(carID, level, {{"c_Cash", -cash}, {"u_" + model, -cards}});
      EXPECT_EQ(error, ErrorCode::SUCCESS) << level;
    }
  }

  // ---- races
  static constexpr const char* partnersCar = "OVERRIDE CAR";  // instead of a car's id: the race lends the car
  static constexpr const char* anyLevel = "Level";            // the server doesn't interpret the levels of races

  // Starts a race, and returns the answer, with the race's id. type: "Race" belongs to no event, "Daily_Distance_Race01" does
  Value StartRace(const std::string& carID = partnersCar, const std::string& type = "Race") {
    return Call("raceStart", {{"raceType", type}, {"carID", carID}, {"raceLevel", anyLevel}});
  }
  // Finds opponents for a versus race. The answer contains the race's id, with which the race can start.
  Value FindOpponents(const std::string& carID = partnersCar) {
    return Call("raceGetOpponents", {{"raceType", "Versus_Race"}, {"versusID", "Versus_4p"}, {"carID", carID}});
  }
  Value StartVersusRace(const std::string& carID = partnersCar) {
    return Call("raceStart", {{"raceID", FindOpponents(carID)["raceID"]}, {"carID", carID}, {"raceLevel", anyLevel}});
  }
  // Ends a race, and returns the answer. The player wins, unless the result says otherwise.
  //   started   the answer to the start of the race
  //   result    such as {{"score", 5000}} or {{"won", 0}}
  Value EndRace(const Value& started, const Value::Map& result = {}) {
    return Call("raceEnd", With({{"raceID", started["raceID"]}, {"won", 1}, {"finishPosn", 1}}, result));
  }
  // Starts and ends a race.
  Value Race(const std::string& carID, const std::string& type, const Value::Map& result = {}) {
    return EndRace(StartRace(carID, type), result);
  }
};

// Returns the parameters with which the game claims or buys a case that can be opened at once.
inline engine::Value::Map InstantCase(const std::string& id, const std::string& type) {
  return {{"caseID", id}, {"caseType", type}, {"caseCategory", "instant"}};
}

// Downloads a recording or a picture whose address the server has sent.
inline httplib::Result Download(const std::string& url) {
  const size_t pathStart = url.find('/', url.find("//") + 2);
  return httplib::Client(url.substr(0, pathStart)).Get(url.substr(pathStart));
}
