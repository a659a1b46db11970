#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "server/Tables.h"
#include "tests/server/EventsTest.h"

// A series lends the player a car for some days. Its races belong to rounds, and have to be won in order. A player who wins all of
// them keeps the car. The tests begin at the start of a series.
struct SeriesTest : EventsTest {
  static constexpr int64_t seriesPeriod = 14 * day, seriesLength = 7 * day;

  SeriesTest() { AdvanceToNextSeries(); }
  void AdvanceToNextSeries() { AdvanceToNext(seriesPeriod, /*delay=*/60); }

  Value Series() { return device.Call("raceGetSpecialEvents")["specialEvents"]["HeroEscort"]; }

  // Joins the series, and returns the id of its car.
  std::string BorrowCar() { return device.Call("carAddSpecialEvent", {{"seriesStringID", "HeroEscort"}})["carID"].AsText(); }
  // Reports that the player has seen the result of the series, which ends it. Returns the answer with the prizes.
  Value AcknowledgeEnd() { return device.Call("raceSpecialEventAcknowledge", {{"seriesInstanceID", Series()["instanceID"]}}); }

  // ---- races
  const std::vector<std::string> firstRound = RacesOf("HeroEscort_Round_01");

  static std::vector<std::string> RacesOf(const std::string& round) {
    return server::Table::Of("series/SeriesRounds").Find(round).List("races");
  }
  static std::vector<std::string> AllRaces() {
    std::vector<std::string> races;
    for (auto& round : server::Table::Of("series/Series").Find("HeroEscort").List("rounds"))
      for (auto& race : RacesOf(round)) races.push_back(race);
    return races;
  }
  void Win(const std::vector<std::string>& races, const std::string& lentCar) {
    for (auto& race : races) device.Race(lentCar, race);
  }
  // Returns how many races of the first round the player has won.
  int64_t WonRaces() { return Series()["progress"]["HeroEscort_Round_01"]["userProgress"].AsLong(); }
};
