#include "core/DzMath.h"
#include "core/RandomNorv.h"

using engine::Vector3;

engine::Static<bool> DzMath::usesKilometers{false};

static constexpr float kilometersPerMeter = .001f;
static float PlayerUnitsPerKilometer() { return DzMath::usesKilometers ? 1 : DzMath::KMToMiles; }
float DzMath::MetersToDistance(float meters) { return meters * kilometersPerMeter * PlayerUnitsPerKilometer(); }

float DzMath::rsplit() { return RandomNorv::Value() - .5f; }
float DzMath::rflip() { return maybe() ? -1 : 1; }

Vector3 DzMath::CalculateBezierPoint(float t, Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3) {
  const float u = 1 - t;
  return u * u * u * p0 + 3 * u * u * t * p1 + 3 * u * t * t * p2 + t * t * t * p3;
}

// ---- not called by the game yet

float DzMath::DistanceToMeters(float distance) { return distance / kilometersPerMeter / PlayerUnitsPerKilometer(); }
bool DzMath::maybe() { return RandomNorv::Value() > .5f; }
int DzMath::randomIntFromArray(const std::vector<int>& inArray) {
  return int(RandomNorv::IndexBelow(inArray.size(), RandomNorv::Value()));
}

float DzMath::modFloat(float inFloat, float inMod) {  // calculates with whole thousandths: 5.5 becomes 5500
  const int64_t dividend = int64_t(inFloat * 1000), divisor = int64_t(inMod * 1000);
  const int64_t remainder = divisor ? dividend % divisor : dividend;
  return float(remainder) / 1000;
}

void DzMath::LerpAim(engine::Ref<engine::Transform> t, Vector3 aimPosition, float lerpVal) {
  t->SetRotation(engine::Slerp(t->Rotation(), engine::LookRotation(aimPosition - t->Position()), lerpVal));
}
