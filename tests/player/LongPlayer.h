#pragma once
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>
#include "game/profile/UserGarageData.h"
#include "game/profile/UserMissionsData.h"
#include "server/GameServer.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

// Simulates a player who plays on for weeks after the first days, with three visits a day. It does what the screens suggest, by
// calling the functions behind their buttons, and takes the recommended cars. Races end at once, and are won more or less often,
// depending on the difficulty that the game shows. The game restarts for each visit, with the server's clock set ahead.
//
//   LongPlayer.cpp         days, rewards, upgrades and purchases
//   LongPlayerRaces.cpp    missions and races
//   LongPlayerEvents.cpp   versus races, challenges, chain events and series
class LongPlayer {
 public:
  // watchesAdverts: the player watches all adverts that triple the cash of a race or add a card to a case.
  LongPlayer(int seed, bool watchesAdverts);
  ~LongPlayer();
  void PlayADay();
  static std::string ProgressColumns();  // tab-separated column titles for `progressLine`
  std::string progressLine;              // state at the end of the day
  std::vector<std::string> news;         // events of the day, and obstacles

 private:
  using Car = UserGarageData::Car;
  using Mission = UserMissionsData::Mission;
  // NoRace: there is no race to drive, or the server has refused it. NotDriven: the goal can be reached during any other race.
  enum class Outcome { NoRace, NoCar, NotDriven, Lost, Won };

  void PlayVisit();
  void Quit();
  std::string DescribeProgress() const;
  void ReportLog();
  void ReportPossessions();
  // Adds the text to the news unless something with this id was reported before. id: by default the text itself
  void ReportOnce(const std::string& text, const std::string& id = "");
  // Sends a request to the server and waits for the answer. Returns whether it succeeded; adds failures to the news.
  bool Request(const std::string& action, const std::function<void(const delegateLoaded& onAnswer)>& request);

  // ---- between races
  void UseRewards();  // opens and claims everything that waits, and upgrades cars
  void CollectRewards();
  bool OpenNextCase();      // takes one step towards the content of a case; returns whether another step may follow
  bool ClaimNextPrize();    // returns whether there may be another prize
  bool ClaimLeaguePrize();  // returns whether there was one
  void ClaimMissions();
  void UpgradeCars();
  void BuyCards();
  void BuyCase();

  // ---- adverts
  void TripleCash(eGameMode mode, int cash);  // cash: what the results screen shows
  bool DrawBonusCard();                       // returns whether it succeeded

  // ---- missions and events
  void DriveMissions();
  Outcome DriveMission(const Mission& mission);
  Outcome DriveRaceMission(Row<DMission> mission, float difficulty);
  Outcome DriveModeMission(const Mission& mission);
  void SkipStuckMission(const Mission& mission, int startDay);
  Outcome DriveVersus();
  void DriveChallenges();
  Outcome DriveChallenge(Row<DGameMode> mode);
  void DriveChain();
  void DriveAllSeries();
  void DriveSeries(Row<DGameMode> mode);
  void ClaimSeriesCase(Row<DGameMode> mode);
  bool DriveNextRaceOfSeries(Row<DGameMode> mode);  // returns whether there was one

  // ---- races
  // Selects a car for the race; returns false if none may drive it. isForVersus: without restrictions, since the server finds
  // opponents for any car
  bool ChooseCar(Row<DGameMode> mode, Row<DRace> race, bool isForVersus = false);
  bool MakeDrivable(const Car& car);                        // repairs a wrecked car if that is cheap; returns whether it can drive
  bool SimulateRace(Row<DGameMode> mode, Row<DRace> race);  // returns whether it was won
  bool DrawResult(Row<DGameMode> mode, Row<DRace> race);    // sets a random result, and returns whether the player has won
  void SetRaceStats(Row<DRace> race);                       // sets the statistics of a typical race of one to two minutes
  void SetEndlessRunResults(Row<DRace> race, int count);    // count: checkpoints or takedowns, depending on the race
  int EarnCash(Row<DGameMode> mode, Row<DRace> race);       // sends what the race pays, and returns what the results screen shows

  server::GameServer server;
  std::unique_ptr<RaceBench> bench;  // provides the race and the player's car that some functions need; exists during a visit
  world::CapturedLog logged;
  engine::RandomGenerator random;
  const bool watchesAdverts;
  int day = 0;
  int racesToday = 0;
  std::set<std::string> reportedIds;
  struct MissionStart {
    std::string id;
    int day = 0;  // on which the mission first appeared
  };
  std::map<size_t, MissionStart> missionStarts;  // by the mission's slot
  std::map<std::string, std::string> obstacles;  // for each mission: what prevents its completion
};
