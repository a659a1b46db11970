#include "core/DzMath.h"
#include "core/RandomNorv.h"
#include "engine/core/Hermite.h"

using engine::Vector3;

engine::Static<bool> DzMath::usesKilometers{false};

static float PlayerUnitsPerKilometer() { return DzMath::usesKilometers ? 1 : DzMath::KMToMiles; }
float DzMath::MetersToDistance(float meters) { return meters * .001f * PlayerUnitsPerKilometer(); }
float DzMath::DistanceToMeters(float distance) { return distance / .001f / PlayerUnitsPerKilometer(); }

bool DzMath::maybe() { return RandomNorv::Value() > .5f; }
float DzMath::rsplit() { return RandomNorv::Value() - .5f; }
float DzMath::rflip() { return maybe() ? -1 : 1; }
// Returns an index of the list, not an element.
int DzMath::randomIntFromArray(const std::vector<int>& inArray) {
  return int(RandomNorv::IndexBelow(inArray.size(), RandomNorv::Value()));
}

float DzMath::modFloat(float inFloat, float inMod) {
  // In thousandths
  const int64_t dividend = int64_t(inFloat * 1000), divisor = int64_t(inMod * 1000);
  const int64_t remainder = divisor ? dividend % divisor : dividend;
  return float(remainder) / 1000;
}

void DzMath::LerpAim(engine::Ref<engine::Transform> t, Vector3 aimPosition, float lerpVal) {
  t->SetRotation(engine::Slerp(t->Rotation(), engine::LookRotation(aimPosition - t->Position()), lerpVal));
}

Vector3 DzMath::CalculateBezierPoint(float t, Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3) {
  const float u = 1 - t;
  return u * u * u * p0 + 3 * u * u * t * p1 + 3 * u * t * t * p2 + t * t * t * p3;
}

Vector3 QuadraticSplines::Hermite(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t) {
  return engine::Hermite(p1, .5f * (p2 - p0), p2, .5f * (p3 - p1), t);
}
