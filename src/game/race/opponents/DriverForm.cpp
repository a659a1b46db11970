#include "game/race/opponents/DriverForm.h"
#include "game/profile/Storage.h"
#include "game/race/opponents/RivalTuning.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

static constexpr const char *key = "prog_driverForm", *keyOfCar = "prog_driverCar";  // the second: his fastest one's top speed
static constexpr float inFirstCar = 1.12f, inBetterCars = 1.02f;                     // whoever hasn't raced yet

bool DriverForm::IsKnown() { return Storage::Has(key); }
float DriverForm::Usual() {
  constexpr float leastInBetterCar = .95f;  // share of what it was
  const engine::Ref<KovraEngine::DriftCar> car = GameEngine::PlayerCar();
  if (!Storage::Has(key)) return engine::Lerp(inBetterCars, inFirstCar, car ? KovraEngine::Beginner(car->PI()) : 1);
  const float speed = car ? car->Handling()->TopSpeedBase() : 1;
  return Storage::Get(key, inFirstCar) * engine::Clamp(Storage::Get(keyOfCar, speed) / speed, leastInBetterCar, 1);
}
void DriverForm::Remember(float pace, float counts) {
  const engine::Ref<KovraEngine::DriftCar> car = GameEngine::PlayerCar();
  Storage::Set(key, IsKnown() ? Usual() + counts * (pace - Usual()) : pace);
  if (car) Storage::Set(keyOfCar, std::max(Storage::Get(keyOfCar, 0.f), car->Handling()->TopSpeedBase()));
  else Storage::Delete(keyOfCar);
}
