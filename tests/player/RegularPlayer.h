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

// Simulates several weeks of play after the tutorials, with three visits a day. The simulated player follows the suggestions on the
// screens by calling the functions behind the buttons, and takes the recommended cars. Races end at once with a random result.
// The game restarts for each visit, with the server's clock set ahead.
//   RegularPlayer.cpp           days and reports
//   RegularPlayerRewards.cpp    rewards, upgrades, purchases and adverts
//   RegularPlayerMissions.cpp   missions
//   RegularPlayerEvents.cpp     versus races, challenges, chain events and series
//   RegularPlayerRaces.cpp      choosing a car, and the race itself
class RegularPlayer {
 public:
  struct Report {
    std::string progress;           // at the end of the day, in the columns of ProgressTable.h
    std::vector<std::string> news;  // events of the day, and reasons why the player couldn't continue
  };

  // watchesAdverts: the player watches all adverts that triple the cash of a race or add a card to a case.
  RegularPlayer(int seed, bool watchesAdverts);
  ~RegularPlayer();
  Report PlayDay();

 private:
  using Car = UserGarageData::Car;
  using Mission = UserMissionsData::Mission;
  // What keeps the player from driving a race. NoRace: there is none, or the server has refused it. NoCar: no car may drive it.
  enum class Obstacle { None, NoRace, NoCar };

  void PlayVisit();
  void Quit();

  // Sends a request to the server and waits for the answer. Returns whether it succeeded; reports failures. action: for the report
  bool Request(const std::string& action, const std::function<void(const delegateLoaded& onAnswer)>& request);

  // ---- reports
  // Reports the text unless something with this id was reported before, on any day. id: by default the text itself
  void ReportOnce(const std::string& text, const std::string& id = "");
  void ReportLog();
  void ReportPossessions();

  // ---- rewards
  void UseRewards();  // collects all rewards, and spends them on upgrades
  void CollectRewards();
  void ClaimMissions();
  bool OpenNextCase();      // takes one step towards the content of a case; returns whether another step may follow
  bool ClaimNextPrize();    // returns whether there may be another prize
  bool ClaimLeaguePrize();  // returns whether there was one

  // ---- purchases
  void UpgradeCars();
  void BuyCards();
  void BuyCase();

  // ---- adverts
  void TripleCash(eGameMode mode, int cash);  // cash: what the results screen shows
  bool DrawBonusCard();                       // returns whether it succeeded

  // ---- missions
  void DriveMissions();
  void DriveMissionOfSlot(size_t slot, int lastRace);  // lastRace: number of the race after which the player has had enough
  Obstacle DriveMission(const Mission& mission);
  Obstacle DriveRaceMission(Row<DMission> mission, float difficulty);
  Obstacle DriveModeMission(const Mission& mission);
  void SkipStuckMission(const Mission& mission, int startDay);

  // ---- events
  Obstacle DriveVersus();
  void DriveChallenges();
  Obstacle DriveChallenge(Row<DGameMode> mode);
  void DriveChain();
  bool DriveRacesOfChain();  // returns false if the player has no car for one of the races
  void DriveAllSeries();
  void DriveSeries(Row<DGameMode> mode);
  void ClaimSeriesCase(Row<DGameMode> mode);        // does nothing if there is no case to claim
  bool DriveNextRaceOfSeries(Row<DGameMode> mode);  // returns whether there was one

  // ---- races
  bool ChooseCar(Row<DGameMode> mode, Row<DRace> race);     // selects a car for the race; returns false if none can drive it
  bool MakeDrivable(const Car& car);                        // repairs a wrecked car if that is cheap; returns whether it can drive
  bool SimulateRace(Row<DGameMode> mode, Row<DRace> race);  // returns whether the player has won
  int EarnCash(Row<DGameMode> mode, Row<DRace> race);       // sends what the race pays, and returns what the results screen shows

  server::GameServer server;
  std::unique_ptr<RaceBench> bench;  // provides the race and the player's car that some functions need; exists during a visit
  world::CapturedLog log;
  engine::RandomGenerator random;
  const bool watchesAdverts;

  int day = 0;
  int racesToday = 0;
  Report report;  // of the current day
  std::set<std::string> reportedIds;

  struct MissionStart {
    std::string id;
    int day = 0;  // on which the mission first appeared
  };
  std::map<size_t, MissionStart> missionStarts;     // by the mission's slot
  std::map<std::string, std::string> missionNotes;  // by the mission's id: what to report if the player doesn't complete it
};
