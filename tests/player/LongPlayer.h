#pragma once
#include "game/profile/UserGarageData.h"
#include "game/profile/UserMissionsData.h"
#include "server/GameServer.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

// Somebody who has come through the first days, and plays on for weeks: three visits a day. Does what the screens suggest, by what
// their buttons call, and takes the car that they recommend. Races end at once: how often they are won follows the difficulty that
// the game shows for them. A visit is a run of the game, with the server's clock further on.
class LongPlayer {
 public:
  LongPlayer();
  ~LongPlayer();
  void PlayADay();
  static std::string Headline();  // of what follows, with tabs
  std::string reached;            // at the end of the day
  std::vector<std::string> news;  // of this day: what it brought, and what stands in the way

 private:
  using Car = UserGarageData::Car;
  using Mission = UserMissionsData::Mission;
  enum class Outcome { NoCar, Lost, Won };

  void Visit();
  void Leave();
  std::string Reached() const;
  template <class F> int Ask(F request);  // the error that its caller hears
  bool Did(int error, const char* what);  // else it is news

  // ---- between races
  void Collect();  // all that waits to be opened or claimed
  bool OpenCases();
  bool ClaimPrizes();
  void ClaimMissions();
  void Upgrade();
  void Buy();

  // ---- racing
  void DriveMissions();
  Outcome Drive(Mission mission);
  Outcome DriveVersus();
  Outcome DriveChallenge(Row<DGameMode> mode);
  void DriveChain();
  void DriveSeries();
  bool ChooseCar(Row<DGameMode> mode, Row<DRace> race, bool isForVersus = false);
  bool Race(Row<DGameMode> mode, Row<DRace> race);  // true: won
  void Count(Row<DRace> race);                      // what somebody does in a race of a minute or two
  void CountRun(Row<DRace> race, int times);
  void SkipWhatLasts(Mission mission, int day);

  server::GameServer server;
  std::unique_ptr<RaceBench> road;
  world::Logged logged;
  engine::RandomGenerator dice{7};
  int day = 0, racesToday = 0;
  std::set<std::string> known;                          // cars, chapters and leagues that are no news any more
  std::map<size_t, std::pair<std::string, int>> since;  // by slot: its mission, and the day on which that was first there
  std::map<std::string, int> complaints;                // in the log, and how often
  std::map<std::string, std::string> why;               // by mission: what stands in its way
};
