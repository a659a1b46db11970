#pragma once
#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>
#include "game/profile/UserGarageData.h"
#include "game/profile/UserMissionsData.h"
#include "server/GameServer.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

// Simulates a player who plays on for weeks after the first days, with three visits a day. It does what the screens suggest, by
// calling the functions behind their buttons, and takes the recommended cars. Races end at once, and are won more or less often,
// depending on the difficulty that the game shows. The game restarts for each visit, with the server's clock set ahead.
class LongPlayer {
 public:
  // watchesAdverts: each one that triples the cash of a race, and each one for another card after a case
  LongPlayer(int seed, bool watchesAdverts);
  ~LongPlayer();
  void PlayADay();
  static std::string ProgressColumns();  // tab-separated column titles for `progressLine`
  std::string progressLine;              // state at the end of the day
  std::vector<std::string> news;         // events of the day, and obstacles

 private:
  using Car = UserGarageData::Car;
  using Mission = UserMissionsData::Mission;
  enum class Outcome { NoCar, Lost, Won };

  void PlayVisit();
  void Quit();
  void ReportNewPossessions();  // adds new cars, chapters and leagues to the news
  std::string DescribeProgress() const;
  template <class F> int AwaitAnswer(F request);    // returns the error code
  bool CheckAnswer(int error, const char* action);  // returns whether the call succeeded; adds failures to the news

  // ---- between races
  void CollectRewards();  // opens and claims everything that waits
  bool OpenCases();
  bool ClaimPrizes();
  void ClaimMissions();
  void UpgradeCars();
  void BuyOffers();

  // ---- adverts
  void TripleCash(eGameMode mode, int cash);  // cash: what the results screen shows
  bool DrawBonusCard();                       // returns whether it succeeded

  // ---- racing
  void DriveMissions();
  Outcome DriveMission(Mission mission);
  Outcome DriveVersus();
  Outcome DriveChallenge(Row<DGameMode> mode);
  void DriveChain();
  void DriveSeries();
  bool ChooseCar(Row<DGameMode> mode, Row<DRace> race, bool isForVersus = false);
  bool SimulateRace(Row<DGameMode> mode, Row<DRace> race);  // returns whether it was won
  int EarnCash(Row<DGameMode> mode, Row<DRace> race);       // sends what the race pays, and returns what the results screen shows
  void SetRaceStats(Row<DRace> race);                       // sets the statistics of a typical race of one to two minutes
  void SetEndlessRunResults(Row<DRace> race, int count);
  void SkipStuckMission(Mission mission, int day);

  server::GameServer server;
  std::unique_ptr<RaceBench> bench;
  world::CapturedLog logged;
  engine::RandomGenerator random;
  const bool watchesAdverts;
  int day = 0;
  int racesToday = 0;
  std::set<std::string> reportedIds;                            // cars, chapters and leagues that were already reported
  std::map<size_t, std::pair<std::string, int>> missionStarts;  // by slot: its mission, and the day on which it first appeared
  std::map<std::string, int> messageCounts;                     // log messages, and how often each occurred
  std::map<std::string, std::string> obstacles;                 // by mission: what prevents its completion
};
