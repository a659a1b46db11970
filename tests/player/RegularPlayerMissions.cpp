// The missions of RegularPlayer.
#include "game/meta/missions/MissionData.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/DMission.h"
#include "tests/player/RegularPlayer.h"

using namespace engine;

void RegularPlayer::DriveMissions() {
  constexpr int maxRaces = 8;  // per visit
  // The limit is shared by all slots. With 5 races behind the player today, driving stops at 13,
  // so the first slots may leave nothing for the later ones. SimulateRace does the counting.
  const int lastRace = racesToday + maxRaces;
  // The size is read again in each round, since CollectRewards claims missions and fetches the
  // list anew.
  for (size_t slot = 0; slot < Missions().GetMissions().size(); ++slot) {
    DriveMissionOfSlot(slot, lastRace);
    CollectRewards();
  }
  // DriveMission leaves the mission set after a race or mode mission, so it is cleared once all
  // slots are done.
  Progress().currentMission = nullptr;
}

void RegularPlayer::DriveMissionOfSlot(size_t slot, int lastRace) {
  constexpr int maxTries = 2;
  for (int tries = 0; tries < maxTries && racesToday < lastRace; ++tries) {
    // The slot is read again for the second try, because the first race may have completed its
    // mission. A complete one is left to ClaimMissions.
    const Mission mission = Missions().GetMissions()[slot];
    if (!mission || mission->IsClaimed() || mission->IsComplete()) return;
    const std::string id = mission->Mission()->id;
    MissionStart& start = missionStarts[slot];
    // Remembers the day on which this mission was first seen in the slot. Another id restarts the
    // count, so a new mission doesn't inherit the age of the previous one.
    if (start.id != id) start = {.id = id, .day = day};

    const Obstacle obstacle = DriveMission(mission);
    // Replaces a note that DriveMission may have written. It has to happen before
    // SkipStuckMission, which puts the note into its report.
    if (obstacle == Obstacle::NoRace) missionNotes[id] = "there is no race for it, or the server has refused it";
    if (obstacle == Obstacle::NoCar) missionNotes[id] = "no car may drive it, or all are damaged";
    // Runs before the return below, so that missions which can't be driven are reported and
    // skipped too.
    SkipStuckMission(mission, start.day);
    if (obstacle != Obstacle::None) return;
  }
}

static std::string DescribeGoal(const MissionData& mission) {
  return std::to_string(mission.Progress()) + "/" + std::to_string(mission.Required());
}

RegularPlayer::Obstacle RegularPlayer::DriveMission(const Mission& mission) {
  const Row<DMission> row = mission->Mission();
  Progress().currentMission = mission;
  if (row->MissionType == DMission::eMissionType::RaceMission) {
    row->SetMissionParameters(mission);
    return DriveRaceMission(row, mission->Difficulty());
  }
  if (row->MissionType == DMission::eMissionType::GameModeMission && mission->RestrictedGameMode())
    return DriveModeMission(mission);

  // Other goals, such as drifting, are reached during any race.
  missionNotes[row->id] = "goal " + DescribeGoal(*mission);
  // No race is started for such a goal, yet the caller gets None, because nothing stands in its
  // way.
  Progress().currentMission = nullptr;
  return Obstacle::None;
}

// Returns the columns that StoriesTest reads: the race, its difficulty, and the car with its upgrades.
static std::string StoryColumns(
    const DRace& race, float difficulty, const UserGarageData::Car& car, const std::string& shownDifficulty) {
  // Without a car of the player, the columns describe the one that the race lends. The difficulty
  // is written with six decimals, so 1.5 becomes 1.500000.
  const std::string carId = car ? car->CarID() : race.carOverride;
  const int upgradeLevel = car ? car->GetUpgradeLevel() : race.carOverrideUpgrade;
  return race.id + "\t" + std::to_string(difficulty) + "\t" + carId + "\t" + std::to_string(upgradeLevel) + "\t" + shownDifficulty;
}

RegularPlayer::Obstacle RegularPlayer::DriveRaceMission(Row<DMission> mission, float difficulty) {
  const Row<DRace> race = mission->race;
  race->SetAsCurrentRace();
  if (!ChooseCar(mission, race)) return Obstacle::NoCar;
  // The figures follow the choice of the car, so the note compares the car that will drive with
  // the race's ideal.
  const std::string shownDifficulty(EnumNames<DRace::eRaceDifficulty>::Of(race->CalculateDifficulty()));
  missionNotes[mission->id] =
      shownDifficulty + " with " + std::to_string(mission->GetPlayerCarPI(race)) + " for " + std::to_string(race->GetIdealPI());
  if (mission->IsStoryMission())
    ReportOnce("story\t" + StoryColumns(*race, difficulty, mission->GetPlayerCarData(race), shownDifficulty), mission->id);
  SimulateRace(mission, race);
  return Obstacle::None;
}

RegularPlayer::Obstacle RegularPlayer::DriveModeMission(const Mission& mission) {
  const Row<DGameMode> mode = mission->RestrictedGameMode();
  missionNotes[mission->Mission()->id] = "mode " + mode->id + " " + DescribeGoal(*mission);
  // Any mode other than versus is tried as a challenge. If it has none, DriveChallenge answers
  // NoRace.
  return mode->GameMode() == eGameMode::Versus ? DriveVersus() : DriveChallenge(mode);
}

// Reports a mission that the player hasn't completed for days. Skips it if that is free.
void RegularPlayer::SkipStuckMission(const Mission& mission, int startDay) {
  constexpr int patience = 3;  // days
  // A mission first seen on day 4 is left alone on days 4 to 6 and counts as stuck from day 7, as
  // 7 - 4 = 3.
  if (mission->IsComplete() || day - startDay < patience) return;
  const std::string id = mission->Mission()->id;
  const std::string start = std::to_string(startDay);
  ReportOnce("STUCK since day " + start + ": " + id + ", " + missionNotes[id], "stuck " + id + start);
  // Story missions are reported like the others but never skipped here.
  if (Missions().IsSkipFree() && !mission->Mission()->IsStoryMission())
    Request("skipping a mission", [&](auto onAnswer) { Missions().SpendMissionSkip(mission, onAnswer); });
}
