// The strength and the behaviour of opponents.
#include "core/extensions/SceneExtensions.h"
#include "game/race/opponents/RaceOpponentLogic.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref;

namespace KovraEngine {

// ---- strength

void DriftCar::SetOpponentStats(int carPI, int takedownHits, engine::Shared<CarUpgradeData> data) {
  SetOpponentStats(carPI, takedownHits, data, GameEngine::currentRace.Get() ? GameEngine::currentRace->aiDifficulity : 0);
}

// Returns the PI of the next opponent in an endless takedown race. It grows ever faster: 535 after 10 opponents, 785 after 20 and
// 1535 after 30.
static int EndlessTakedownPI(int opponentsSoFar) {
  int factor = 5;
  if (opponentsSoFar > 30) factor = 4 * opponentsSoFar - 85;
  else if (opponentsSoFar > 20) factor = 2 * opponentsSoFar - 25;
  else if (opponentsSoFar > 10) factor = opponentsSoFar - 5;
  return factor * opponentsSoFar + 485;
}

// Returns the AIParityValue for a difference in PI in endless takedown races: from -1 (400 weaker than the player) to 1 (300
// stronger).
static float EndlessTakedownParity(int gap) {
  if (gap > 0) return std::min(float(gap) / 300, 1.f);
  const int halfGap = gap / 2;  // an int, since races are tuned for this rounding
  return std::max(float(halfGap) / 200, -1.f);
}

// The same for other races: from -1 (300 weaker) to 1 (250 stronger).
static float RaceParity(int gap) { return engine::Clamp(float(gap) / (gap > 0 ? 250 : 300), -1, 1); }

void DriftCar::SetOpponentStats(int carPI, int takedownHits, engine::Shared<CarUpgradeData> data, float difficulty) {
  constexpr float maxParityByDifficulty = .5f;  // is added to the AIParityValue at difficulty 100
  constexpr float handicap = .1f;               // makes rivals of the same strength a little slower than the player
  const int playerPI = GameEngine::PlayerCar()->PI();
  AIParityValue = difficulty / 100 * maxParityByDifficulty;
  if (GameEngine::Instance()->IsEndlessTakedownMode()) {
    pi = EndlessTakedownPI(/*opponentsSoFar=*/carPI);
    AIParityValue += EndlessTakedownParity(pi - playerPI);
  } else {
    const int relativePI = testingRelativePIOverride > 0 ? int(testingRelativePIOverride) : carPI;
    pi = playerPI + relativePI;
    AIParityValue += RaceParity(relativePI);
    if (AIParityValue < 0 && isTakedownTarget) AIParityValue /= 2;  // weak targets lose only half as much speed
    AIParityValue -= handicap;
  }
  _handling->SetUpgradeParams(*data);
  _handling->SetFullArmour();
  maxTakedownHits = takedownHitsRemaining = takedownHits;
}

// ---- behaviour

template <class Logic> static Ref<Logic> EnsureOpponentLogic(DriftCar& car) {
  const Ref<Logic> logic = SceneObjectExtensions::GetOrAddComponent<Logic>(car.object);
  logic->Car = &car;
  logic->Navigator = car.Navigator();
  return logic;
}

void DriftCar::SetupAsTakedownTarget() {
  isTakedownTarget = true;
  if (Ref<RaceOpponentLogic> previous = object->Get<RaceOpponentLogic>()) previous->Destroy();
  TDLogic = EnsureOpponentLogic<TakedownOpponentLogic>(*this);
}

void DriftCar::SetupAsRaceOpponent() {
  isTakedownTarget = false;
  if (Ref<TakedownOpponentLogic> previous = object->Get<TakedownOpponentLogic>()) previous->Destroy();
  ROLogic = EnsureOpponentLogic<RaceOpponentLogic>(*this);
}

}  // namespace KovraEngine
