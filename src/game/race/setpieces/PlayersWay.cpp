/*
 * Predicts where the player's car will be after a given distance, and tells how long the player
 * has left the wheel alone.
 */
#include "game/race/setpieces/PlayersWay.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

float HandsOffFor() {
  const Ref<DriftCar> car = GameEngine::PlayerCar();
  return car && car->CInput() ? car->CInput()->HandsOffFor() : 0;
}

Vector3 PlayersPlaceAfter(float metres) {
  // Needs a player's car, unlike HandsOffFor, which returns 0 without one.
  const DriftCar& car = *GameEngine::PlayerCar();
  const Vector3 place = engine::PlaceOf(car);
  AISteering::AheadPointData ahead;
  // Without a point ahead on the path, the car is assumed to go straight on in its current
  // direction of travel.
  if (!car.Navigator() || !car.Navigator()->TryFindPointAheadOnSteeringPath(metres, ahead))
    return place + engine::Normalized(car.Handling()->velocity()) * metres;
  const auto right = [](Vector3 forward) { return engine::Cross(engine::Vector3Up, forward); };
  // Above 0 to the right of the path: a car 2 m right of it now is expected 2 m right of the point
  // ahead.
  const float aside = engine::Dot(place - ahead.NavigatorPositionOnPath, right(car.GetPlanarTrackForward()));
  return ahead.Position + right(ahead.Forward) * aside;
}

}  // namespace KovraEngine
