// Checks that each camera shot in every race of the sheets shows its car, in landscape and portrait format. A practised player
// drives, and is thrown off the road from time to time. Prints a line for each shot: the number of frames in which the car is
// visible, and the faults in the others. Takedown shots show the wreck in the centre and the player's car beside it; both must be
// visible for most of the time. Takes some seconds per race, so it runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceShots*'
#include "core/NonGameplayRandom.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/DriveToTheEnd.h"
#include "tools/LeaveRoad.h"

using namespace engine;
using KovraEngine::DriftCar;

namespace {

// The shot in which the race camera is now. The sequence of takedown shots is named "Takedown", too.
constexpr const char* chase = "Chase";
constexpr const char* fall = "Fall";
constexpr const char* takedown = "Takedown";
std::string CurrentShot(const GameEngine& race) {
  if (race.EngineState() == ENGINESTATE::outOfBounds) return fall;
  const Ref<KovraEngine::ScriptedSequence> sequence = race.CurrentScriptedSequence();
  return sequence ? sequence->object->name : chase;
}

// The frames of a shot, from one cut or camera movement to the next.
struct Shot {
  std::string name;
  std::string start;                               // position and time
  std::array<int, CarVisibility::Count> frames{};  // number of frames with each fault

  int FaultyFrames() const {
    using enum CarVisibility::Fault;
    const int notInPicture = frames[Missed] + frames[Small];
    // After a fall the car may be hidden, since beyond the last wall it can land in a house or behind a hill.
    return name == fall ? notInPicture : notInPicture + frames[Hidden] + frames[BehindCar] + frames[SeenFromWithin];
  }
  void Print(const std::string& race) const {
    std::cout << "shot\t" << race << '\t' << name << '\t' << start;
    for (size_t fault = 0; fault < frames.size(); ++fault)
      if (frames[fault] > 0) std::cout << '\t' << CarVisibility::names[fault] << ' ' << frames[fault];
    std::cout << '\n';
  }
};

// Records the shots of a race frame by frame. Prints and checks each of them when it ends.
class ShotRecorder {
 public:
  ShotRecorder(SheetRace& race, std::string raceName) : race(race), raceName(std::move(raceName)) {}

  bool IsChase() const { return shot.name == chase; }

  // Call this in each frame. The car isn't checked while it flies off the road, before the fall is shown.
  void Record(bool isFlyingOff) {
    const std::string name = CurrentShot(*race.race);
    const bool isCut = name != shot.name;
    if (isCut) {
      EndShot();
      shot = {name, PieceUnder(race.Player()) + " after " + std::to_string(race.race->TimeElapsed()) + " s"};
    }
    const bool isOfWreck = name == takedown;
    if (isOfWreck && !wreck) return;  // it shows a gunship, which isn't a car
    if (isOfWreck) RecordTakedown();
    const bool isChecked = !isCut && !(isFlyingOff && IsChase());
    if (isChecked) ++shot.frames[CarVisibility::Check(isOfWreck ? *wreck : race.Player())];
  }

  void EndShot() const {
    constexpr int maxFaultyFrames = 60;
    if (shot.name.empty()) return;
    shot.Print(raceName);
    if (shot.name == takedown) return;  // see CheckTakedowns
    EXPECT_LE(shot.FaultyFrames(), maxFaultyFrames) << raceName << ", " << shot.name << " on " << shot.start;
  }

  // Takedown shots must show the wreck and the player's car for half of their time.
  void CheckTakedowns() const {
    EXPECT_GE(2 * framesWithWreck, takedownFrames) << raceName << ": the wreck isn't visible for long enough";
    EXPECT_GE(2 * framesWithPlayer, takedownFrames) << raceName << ": the player's car isn't visible for long enough";
  }

 private:
  void RecordTakedown() {
    ++takedownFrames;
    if (CarVisibility::IsInMiddle(*wreck)) ++framesWithWreck;
    if (CarVisibility::Check(race.Player()) == CarVisibility::None) ++framesWithPlayer;
  }

  SheetRace& race;
  const std::string raceName;
  Shot shot;
  Ref<DriftCar> wreck;  // of the last takedown
  const Subscription takedownSubscription = race.race->TakedownEventManager()->OnTakedown.Add([this](const TakedownEvent& event) {
    if (shot.name != takedown) wreck = event.TargetCar;  // a running shot keeps its wreck
  });

  // In all takedown shots of the race.
  int takedownFrames = 0;
  int framesWithWreck = 0;
  int framesWithPlayer = 0;
};

}  // namespace

struct DISABLED_EveryRaceShots : testing::TestWithParam<std::tuple<int, bool>> {};

TEST_P(DISABLED_EveryRaceShots, ShowTheirCar) {
  const auto [number, isUpright] = GetParam();
  const std::vector<Row<DRace>> races = SheetRace::All();
  if (number >= int(races.size())) return;
  SetScreenFormat(isUpright);
  NonGameplayRandom() = RandomGenerator(number);  // varies the camera position of great jumps
  SheetRace whole(*races[size_t(number)]);
  ASSERT_TRUE(whole.StartForSimulatedPlayer());

  constexpr int throwInterval = 20 * 60;  // frames after which the player is thrown off the road again
  constexpr int flightDuration = 90;      // frames until the fall is shown
  ShotRecorder recorder(whole, whole.row.id + (isUpright ? " upright" : " wide"));
  int frame = 0;
  DriveToTheEnd(whole, practised, 90, [&] {
    const int throws = frame / throwInterval;
    recorder.Record(/*isFlyingOff=*/throws > 0 && frame % throwInterval < flightDuration);
    ++frame;
    const float side = throws % 2 ? -1 : 1;
    if (frame % throwInterval == 0 && recorder.IsChase()) KovraEngine::LeaveRoad(whole.Player(), side);
  });
  recorder.EndShot();
  recorder.CheckTakedowns();
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceShots, testing::Combine(SheetRace::Numbers(), testing::Bool()));
