// Checks that each camera shot in every race of the sheets shows its car, in landscape and portrait format. A practised player
// drives, and is thrown off the road from time to time. Prints a line for each shot: the number of frames in which the car is
// visible, and the faults in the others. Takedown shots show the wreck in the centre and the player's car beside it; both must be
// visible for most of the time. Takes some seconds per race, so it runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRaceShots*'
#include <numeric>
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
// A shot, from one cut or camera movement to the next.
struct Shot {
  std::string name;
  std::string start;  // position and time
  std::array<int, CarVisibility::Count> frames{};

  // Returns the number of faulty frames. In a fall the car may be hidden, since beyond the last wall it can land in a house or
  // behind a hill.
  int FaultyFrames() const {
    return std::accumulate(
        frames.begin() + CarVisibility::Missed, name == "Fall" ? frames.begin() + CarVisibility::Hidden : frames.end(), 0);
  }
  void Print(const std::string& race) const {
    std::cout << "shot\t" << race << '\t' << name << '\t' << start;
    for (int i = 0; i < CarVisibility::Count; ++i)
      if (frames[size_t(i)]) std::cout << '\t' << CarVisibility::names[i] << ' ' << frames[size_t(i)];
    std::cout << '\n';
  }
};

std::string CurrentShot(const GameEngine& race) {
  if (race.EngineState() == ENGINESTATE::outOfBounds) return "Fall";
  const Ref<KovraEngine::ScriptedSequence> sequence = race.CurrentScriptedSequence();
  return sequence ? sequence->object->name : "Chase";
}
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
  Shot shot;
  Ref<DriftCar> wreck;
  const Subscription takedownSubscription = whole.race->TakedownEventManager()->OnTakedown.Add([&](const TakedownEvent& event) {
    if (shot.name != "Takedown") wreck = event.TargetCar;  // a running shot keeps its wreck
  });

  constexpr int fallInterval = 20 * 60, flightDuration = 90, maxFaulty = 60;  // frames; flightDuration: until the fall is shown
  int takedownFrames = 0, framesWithWreck = 0, framesWithPlayer = 0;
  const auto endShot = [&] {
    if (!shot.name.empty()) shot.Print(whole.row.id + (isUpright ? " upright" : " wide"));
    if (shot.name != "Takedown") {
      EXPECT_LE(shot.FaultyFrames(), maxFaulty) << whole.row.id << ", " << shot.name << " on " << shot.start;
    }
  };
  int frame = 0, shotFrame = 0;
  DriveToTheEnd(whole, practised, 90, [&] {
    const std::string name = CurrentShot(*whole.race);
    if (shot.name != name) {
      endShot();
      shot = {name, PieceUnder(whole.Player()) + " after " + std::to_string(whole.race->TimeElapsed()) + " s"};
      shotFrame = 0;
    }
    const bool isOfWreck = name == "Takedown";  // or a gunship, which isn't a car
    const bool isThrown = name == "Chase" && frame >= fallInterval && frame % fallInterval < flightDuration;
    ++shotFrame;
    if (shotFrame > 1 && !isThrown && (!isOfWreck || wreck))
      ++shot.frames[size_t(CarVisibility::Check(isOfWreck ? *wreck : whole.Player()))];
    if (isOfWreck && wreck) {
      ++takedownFrames;
      if (CarVisibility::IsInMiddle(*wreck)) ++framesWithWreck;
      if (CarVisibility::Check(whole.Player()) == CarVisibility::None) ++framesWithPlayer;
    }
    ++frame;
    if (frame % fallInterval == 0 && name == "Chase") KovraEngine::LeaveRoad(whole.Player(), frame % (2 * fallInterval) ? 1 : -1);
  });
  endShot();
  EXPECT_GE(2 * std::min(framesWithWreck, framesWithPlayer), takedownFrames)
      << whole.row.id << ": the wreck is visible for " << framesWithWreck << " frames, the player for " << framesWithPlayer;
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRaceShots, testing::Combine(SheetRace::Numbers(), testing::Bool()));
