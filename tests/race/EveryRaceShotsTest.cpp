// Checks that each camera shot in every race of the sheets shows its car, in landscape and portrait format. A practised player
// drives, and is thrown off the road from time to time. Prints a line for each shot: the number of frames in which the car is
// visible, and the faults in the others. Takedown shots show the wreck in the centre and the player's car beside it; both must be
// visible for most of the time. Takes some seconds per race, so it runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceShots*'
#include "core/NonGameplayRandom.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/DriveToTheEnd.h"
#include "tests/race/TrackPlace.h"
#include "tools/LeaveRoad.h"

using namespace engine;
using KovraEngine::DriftCar;

namespace {

constexpr const char* chase = "Chase";
constexpr const char* fall = "Fall";
constexpr const char* takedown = "Takedown";  // the name of the game's sequence

// Returns the shot in which the race camera is now.
std::string CurrentShot(const GameEngine& race) {
  if (race.EngineState() == ENGINESTATE::outOfBounds) return fall;
  const Ref<KovraEngine::ScriptedSequence> sequence = race.CurrentScriptedSequence();
  return sequence ? sequence->object->name : chase;
}

// The frames of a shot, from one cut or camera movement to the next.
struct Shot {
  std::string name;
  std::string start;                // place and time
  std::map<ViewFault, int> frames;  // number of frames with each fault

  int FaultyFrames() const {
    int count = 0;
    for (const auto& [fault, faultyFrames] : frames)
      if (Matters(fault)) count += faultyFrames;
    return count;
  }
  bool Matters(ViewFault fault) const {
    if (fault == ViewFault::OutOfPicture || fault == ViewFault::TooSmall) return true;
    // After a fall the car may be hidden, since beyond the last wall it can land in a house or behind a hill.
    return fault != ViewFault::None && name != fall;
  }
  void Print(const std::string& race) const {
    std::cout << "shot\t" << race << '\t' << name << '\t' << start;
    for (const auto& [fault, count] : frames) std::cout << '\t' << EnumNames<ViewFault>::Of(fault) << ' ' << count;
    std::cout << '\n';
  }
};

// Records the shots of a race frame by frame. Prints and checks each of them when it ends.
class ShotRecorder {
 public:
  ShotRecorder(SheetRace& race, std::string raceName) : race(race), raceName(std::move(raceName)) {}

  bool IsChase() const { return shot.name == chase; }

  // Call this in each frame. The player's car isn't checked while it flies off the road, before the fall is shown.
  void Record(bool isFlyingOff) {
    const std::string name = CurrentShot(*race.race);
    const bool isFirstFrame = name != shot.name;
    if (isFirstFrame) {
      PrintAndCheckShot();
      shot = {name, PlaceOf(race.Player()) + " after " + std::to_string(race.race->TimeElapsed()) + " s", {}};
    }
    if (name == takedown) return RecordTakedown(isFirstFrame);
    const bool isChecked = !isFirstFrame && !(isFlyingOff && IsChase());  // at a cut, the camera may still be in its old place
    if (isChecked) ++shot.frames[CheckView(race.Player())];
  }

  void PrintAndCheckShot() const {
    constexpr int maxFaultyFrames = 60;  // one second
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
  void RecordTakedown(bool isFirstFrame) {
    if (!wreck) return;  // without a wreck, the shot shows a gunship, which isn't a car
    if (!isFirstFrame) ++shot.frames[CheckView(*wreck)];
    ++takedownFrames;
    if (IsInMiddleOfPicture(*wreck)) ++framesWithWreck;
    if (CheckView(race.Player()) == ViewFault::None) ++framesWithPlayer;
  }

  SheetRace& race;
  const std::string raceName;
  Shot shot;
  Ref<DriftCar> wreck;  // the car that was wrecked in the last takedown
  const Subscription takedownSubscription = race.race->TakedownEventManager()->OnTakedown.Add([this](const TakedownEvent& event) {
    if (shot.name != takedown) wreck = event.TargetCar;  // a running shot keeps its wreck
  });

  // Totals of all takedown shots in the race.
  int takedownFrames = 0;
  int framesWithWreck = 0;
  int framesWithPlayer = 0;
};

}  // namespace

struct DISABLED_EveryRaceShots : testing::TestWithParam<std::tuple<int, ScreenFormat>> {};

TEST_P(DISABLED_EveryRaceShots, ShowTheirCar) {
  const auto [number, format] = GetParam();
  const Row<DRace> rules = SheetRace::Numbered(number);
  if (!rules) GTEST_SKIP();
  SetScreenFormat(format);
  NonGameplayRandom() = RandomGenerator(number);  // varies the camera position in large jumps
  SheetRace session(*rules);
  ASSERT_TRUE(session.StartForSimulatedPlayer());

  constexpr int throwInterval = 20 * 60;  // frames after which the player is thrown off the road again
  constexpr int flightDuration = 90;      // frames until the fall is shown
  ShotRecorder recorder(session, session.row.id + " " + std::string(EnumNames<ScreenFormat>::Of(format)));
  int framesUntilThrow = throwInterval;
  int framesOfFlight = 0;  // number of frames left in which the car flies off the road
  float side = 1;
  DriveToTheEnd(session, practised, /*timeLimit=*/90, [&] {
    recorder.Record(/*isFlyingOff=*/framesOfFlight > 0);
    if (framesOfFlight > 0) --framesOfFlight;
    if (--framesUntilThrow > 0) return;
    framesUntilThrow = throwInterval;
    if (!recorder.IsChase()) return;  // another shot runs
    KovraEngine::LeaveRoad(session.Player(), side);
    side = -side;
    framesOfFlight = flightDuration;
  });
  recorder.PrintAndCheckShot();
  recorder.CheckTakedowns();
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceShots,
    testing::Combine(SheetRace::Numbers(), testing::Values(ScreenFormat::Landscape, ScreenFormat::Portrait)));
