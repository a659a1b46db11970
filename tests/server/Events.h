#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "tests/server/Device.h"

// A test with a player who has a car, and can drive races of events.
struct EventsTest : ServerTest {
  std::string car;       // id of the player's civic
  std::string lastRace;  // the id that the server gave to the last race

  EventsTest() {
    device.Begin();
    car = device.AddCar("civic");
  }

  // Drives a race, and returns the server's answer to the result. carID: "" for the civic
  Value Race(const std::string& type, Value result, const std::string& carID = "") {
    return RaceAs(device, type, std::move(result), carID.empty() ? car : carID);
  }
  Value RaceAs(Device& player, const std::string& type, Value result, const std::string& carID) {
    const Value start = Value::Map{{"raceType", type}, {"carID", carID}, {"raceLevel", anyLevel}, {"gridSize", 1}};
    lastRace = player.Call("raceStart", start)["raceID"].AsText();
    result.Set("raceID", lastRace);
    if (!result.Has("won")) result.Set("won", 1);
    result.Set("carDamage", 0);
    return player.Call("raceEnd", result);
  }

  // ---- challenges
  Value Challenges() { return device.Call("challengeGetAllData")["challenges"]; }
  Value Challenge(const std::string& id) { return Challenges()[id]; }

  static Value BestRun(const Value& raceAnswer) { return raceAnswer["challenge"]["myBest"]; }
  Value ClaimPrize(const Value& prize) {  // as listed by profileGetPrizes
    return device.Call("caseSetPending",
        Value::Map{
            {"caseID", prize["caseID"]}, {"caseType", "ChallengeReward"}, {"caseCategory", "instant"}, {"prizeID", prize["id"]}});
  }

  // ---- cases
  static std::vector<std::string> PendingCases(const Value& answer) {  // returns the types of the cases
    std::vector<std::string> cases;
    for (auto& [id, pending] : answer["pendingCases"].AsMap()) cases.push_back(pending["caseID"].AsText());
    return cases;
  }

  // ---- time
  int64_t Now() { return device.Call("sessionLatencyTest")["time"].AsLong(); }
  void PassTo(int64_t time) { server.PassTime(time - Now()); }
  // After this time, a series and the first host's chain events begin on the same day again: a series begins every 14 days, and
  // each host's turn every 16 days.
  static constexpr int64_t allEventsPeriod = 14 * 16 * day;
  // Passes the time until the next multiple of the period since 1970, when a day, a sponsor's week or an event begins. offset: s
  // after that time
  void PassToNext(int64_t period, int64_t offset) { PassTo((Now() / period + 1) * period + offset); }
};
