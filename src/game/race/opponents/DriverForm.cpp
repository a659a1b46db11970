/*
 * Keeps a running average of the player's pace in storage: Remember blends a race into what Usual
 * returns, and Usual adapts the stored share to the current car.
 */
#include "game/race/opponents/DriverForm.h"
#include "game/profile/Storage.h"
#include "game/race/opponents/RivalTuning.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

static constexpr const char *key = "prog_driverForm", *keyOfCar = "prog_driverCar";  // the second: his fastest one's top speed
static constexpr const char* keyOfRaces = "prog_driverRaces";                        // that it has been learnt from
static constexpr float inFirstCar = 1.12f, inBetterCars = 1.02f;                     // whoever hasn't raced yet

bool DriverForm::IsKnown() { return Storage::Has(key); }
float DriverForm::Usual() {
  constexpr float leastInBetterCar = .95f;  // share of what it was
  const engine::Ref<KovraEngine::DriftCar> car = GameEngine::PlayerCar();
  if (!Storage::Has(key)) return engine::Lerp(inBetterCars, inFirstCar, car ? KovraEngine::Beginner(car->PI()) : 1);
  const float speed = car ? car->Handling()->TopSpeedBase() : 1;
  // A car faster than the remembered one lowers the share by the ratio of top speeds: 60 against
  // 62 gives .97, while 60 against 75 stops at .95.
  return Storage::Get(key, inFirstCar) * engine::Clamp(Storage::Get(keyOfCar, speed) / speed, leastInBetterCar, 1);
}
void DriverForm::Remember(float pace, bool anew) {
  constexpr float least = .12f;  // that a race counts
  const engine::Ref<KovraEngine::DriftCar> car = GameEngine::PlayerCar();
  const int races = anew || !IsKnown() ? 0 : std::max(Storage::Get(keyOfRaces, 0), 1);
  // Usual() has to see the old top speed here, so keyOfCar is updated afterwards. The second race
  // counts a half, the third a third, and from the ninth on each counts .12.
  Storage::Set(key, races ? Usual() + std::max(1 / float(races + 1), least) * (pace - Usual()) : pace);
  Storage::Set(keyOfRaces, races + 1);
  if (car) Storage::Set(keyOfCar, std::max(Storage::Get(keyOfCar, 0.f), car->Handling()->TopSpeedBase()));
  else Storage::Delete(keyOfCar);
}
