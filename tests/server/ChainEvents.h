#pragma once
#include <cstdint>
#include <map>
#include <string>
#include "tests/server/EventsTest.h"

// Chain events: a few races in a partner's car, which fill a case. server/calls/ChainEvents.h explains hosts, chapters and runs.
// The tests begin when the first host's events begin. Functions without a chapter are about the first one.
struct ChainEventsTest : EventsTest {
  static constexpr int64_t eventLength = 3 * day;
  static constexpr int64_t hostPeriod = 4 * day;            // then the next host's events begin
  static constexpr int64_t allHostsTurns = 4 * hostPeriod;  // then the first host's events run again
  static constexpr const char* firstChapter = "VorlanEasy";
  static constexpr const char* secondChapter = "VorlanMedium";

  ChainEventsTest() { AdvanceToFirstHost(); }
  void AdvanceToFirstHost() { AdvanceToNext(allEventsPeriod, /*delay=*/60); }

  // Returns the player's run of a chapter; none if the game doesn't show the chapter.
  Value Event(const std::string& chapter = firstChapter) {
    const Value answer = device.Call("eventGetAllData");
    for (auto& [place, event] : answer["chainEvents"].AsMap())
      if (event["stringID"].AsText() == chapter) return event;
    return nullptr;
  }
  std::string State(const std::string& chapter = firstChapter) { return Event(chapter)["state"].AsText(); }

  // ---- what the player does. result: such as {{"distance", 5000}, {"raceCash", 100}}
  void Join(const std::string& chapter = firstChapter) { device.Call("raceChainJoin", ReferenceTo(chapter)); }
  void DriveFirstRace(const Value::Map& result) { device.Race(Device::partnersCar, "VorlanEasy_Race01", result); }
  void DriveAllRaces(const Value::Map& result, const std::string& chapter = firstChapter) {
    const Value event = Event(chapter);
    for (auto& [race, progress] : event["progress"].AsMap()) device.Race(Device::partnersCar, race, result);
  }
  // Returns the contents of the case; none if the player gets no case.
  Value ClaimCase(const std::string& chapter = firstChapter) {
    const Value answer = device.Call("raceChainAcknowledge", ReferenceTo(chapter));
    return answer["pendingCases"][answer["newCase"].AsText()]["contents"]["items"];
  }
  // Wins all prizes of a chapter, which unlocks the next one. Returns the contents of the case.
  Value Master(const std::string& chapter) {
    constexpr int distance = 20'000;  // m; enough for all prizes, if the player drives it in each race
    Join(chapter);
    DriveAllRaces({{"distance", distance}}, chapter);
    return ClaimCase(chapter);
  }
  // Returns the upgrade cards in a case.
  static std::map<std::string, int64_t> CardsIn(const Value& contents) {
    std::map<std::string, int64_t> cards;
    for (auto& [item, amount] : contents.AsMap())
      if (item.starts_with("u_")) cards[item] = amount.AsLong();
    return cards;
  }

 private:
  Value::Map ReferenceTo(const std::string& chapter) { return {{"chainEventInstanceID", Event(chapter)["instanceID"]}}; }
};
