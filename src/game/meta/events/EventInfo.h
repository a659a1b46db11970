#pragma once
#include <cstdint>
#include <limits>
#include <string>
#include <utility>
#include "engine/core/Frame.h"
#include "game/race/modes/DGameMode.h"

enum class COLORGRADE_ENVIRONMENT : int;

// The player's state in a game mode with rounds: an event, a challenge, a league. The server sends the start and end of the round;
// everything else is derived from them by the server's clock. Times are in ticks of engine::Clock; 0: the server hasn't sent them.
class EventInfo {
 public:
  explicit EventInfo(Row<DGameMode> gameMode) : gameMode(gameMode), id(gameMode->id) {}
  virtual ~EventInfo() = default;
  const std::string& ID() const { return id; }
  Row<DGameMode> GameMode() const { return gameMode; }
  virtual void ParseServerData(const engine::Value&) { isRefreshing = false; }
  // Called when this object, made from a new answer of the server, replaces `previous`: copies what the server doesn't send.
  virtual void CopyLocalState([[maybe_unused]] const EventInfo& previous) {}

  bool CarouselPriority = false;  // true: the home screen shows the event before the others

  // ---- the round
  int RoundNumber() const { return roundNumber; }
  int64_t StartTime() const { return startTime; }
  int64_t TimeExpires() const { return timeExpires; }
  int64_t DurationInTicks() const { return timeExpires - startTime; }
  float DurationInSeconds() const { return float(DurationInTicks() / engine::Clock::TicksPerSecond); }
  int64_t TimeRemainingInTicks() const;
  float TimeRemainingInSeconds() const { return float(TimeRemainingInTicks() / engine::Clock::TicksPerSecond); }
  virtual bool IsInProgress() const;
  bool HasEnded() const;
  bool HasNextStarted() const;  // true once the next round has begun
  // True in the last tenth of the round (or its last hour, if the start isn't known) and after its end.
  bool ExpiresSoon() const;

  // ---- the player's rank and score
  const std::string& TierID() const { return tierID; }  // id of the player's league, or of the list of prizes; "": none
  bool HasLeaderboard() const { return !tierID.empty(); }
  int Rank() const { return rank; }          // from 1; -1: none
  int LastRank() const { return lastRank; }  // the rank before the last SetScore; before the first SetScore, the largest int
  int64_t Score() const { return score; }
  void SetScore(int64_t newScore, int newRank) {
    lastRank = std::exchange(rank, newRank);
    score = newScore;
  }

  // ---- the round's race. The same seed gives the same race and weather.
  int Seed() const { return seed; }         // -1: the server hasn't sent one
  Row<DRace> Race() const { return race; }  // null: not chosen yet
  virtual Row<DRace> GetRaceFromSeed(int fromSeed);
  // Returns the weather that this seed gives to the race, without storing it; NONE if the track's environment has none. forRace:
  // null for the race of that seed.
  COLORGRADE_ENVIRONMENT GetWeatherFromSeed(int fromSeed, Row<DRace> forRace);
  void SetEventRaceStarted();  // remembers time and round, for DidEventEndWhileRacing

  // ---- opponents that the computer drives ("AI")
  static constexpr int AIPI_DEFAULT = 1;  // AIPI() if their strength depends on the player's car instead
  int AIPI() const { return aiPI; }       // performance index of their cars
  void SetAIPI(int to) { aiPI = to; }

  // ---- not called by the game yet
  int64_t TimeNextStarts() const { return timeNextStarts; }
  int64_t TimeEventRunningOut() const { return IsInProgress() ? StartOfLastTenth() : 0; }
  bool IsRoundEndless() const;  // true if it lasts over a year, so that players see no end
  COLORGRADE_ENVIRONMENT Weather() const { return weather; }
  virtual bool RequiresRefresh() const;  // true if the data should be requested again
  void SetAsRefreshing() { isRefreshing = true; }
  bool IsRefreshing() const { return isRefreshing; }
  // True if the round in which the last race started is over, or a new round has replaced it. Without a race, true if the
  // current round is over.
  bool DidEventEndWhileRacing() const;
  void ResetLastRace() {
    timeLastRaceStarted = 0;
    roundOfLastRace = 0;
  }

 protected:
  // ---- parsing the server's data
  void SetStartEndTimes(int64_t timeStarted, int64_t timeExpires, int64_t timeNextStarts = 0);
  static int64_t TicksOf(const engine::Value& data, const char* key);  // converts a date of the server; 0 if missing
  // ReadIfPresent changes the field only if the server's data has the key.
  static void ReadIfPresent(const engine::Value& data, const char* key, int& field) {
    if (data.Has(key)) field = data[key].AsInt();
  }
  static void ReadIfPresent(const engine::Value& data, const char* key, std::string& field) {
    if (data.Has(key)) field = data[key].ToText();
  }

  // ---- choosing the round's race
  void SetRace(Row<DRace> to);
  void SetRaceAndWeather(int fromSeed);
  // Draws a weather for a race that has none, and stores it in the race's colorGradeOverride.
  void ChooseWeather(int fromSeed, Row<DRace> forRace);

  int roundNumber = 0;
  std::string tierID;
  int rank = -1;
  int lastRank = std::numeric_limits<int>::max();
  int64_t score = 0;
  int seed = 0;

 private:
  int64_t StartOfLastTenth() const;

  Row<DGameMode> gameMode;
  std::string id;
  int64_t startTime = 0;
  int64_t timeExpires = 0;
  int64_t timeNextStarts = 0;
  Row<DRace> race;
  COLORGRADE_ENVIRONMENT weather = COLORGRADE_ENVIRONMENT(-1);  // NONE
  int aiPI = AIPI_DEFAULT;

  // Used by RequiresRefresh
  int64_t nextRefresh = 0;
  bool isRefreshing = false;
  bool lastCheckWasRunning = false;  // IsInProgress() when the times were set

  // Used by DidEventEndWhileRacing
  int64_t timeLastRaceStarted = 0;
  int roundOfLastRace = 0;
};
