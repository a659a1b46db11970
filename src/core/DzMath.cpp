#include "core/DzMath.h"
#include "core/RandomNorv.h"

using engine::Vector3;

engine::Static<bool> DzMath::usesKilometers{false};

static constexpr float kilometersPerMeter = .001f;
static float PlayerUnitsPerKilometer() { return DzMath::usesKilometers ? 1 : DzMath::KMToMiles; }
float DzMath::MetersToDistance(float meters) { return meters * kilometersPerMeter * PlayerUnitsPerKilometer(); }

bool DzMath::maybe() { return RandomNorv::Value() > .5f; }
float DzMath::rsplit() { return RandomNorv::Value() - .5f; }
float DzMath::rflip() { return maybe() ? -1 : 1; }

Vector3 DzMath::CalculateBezierPoint(float t, Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3) {
  const float u = 1 - t;
  return u * u * u * p0 + 3 * u * u * t * p1 + 3 * u * t * t * p2 + t * t * t * p3;
}

// ---- not called by the game yet

float DzMath::DistanceToMeters(float distance) { return distance / kilometersPerMeter / PlayerUnitsPerKilometer(); }
int DzMath::randomIntFromArray(const std::vector<int>& inArray) { return int(RandomNorv::RandomIndex(inArray.size())); }

float DzMath::modFloat(float inFloat, float inMod) {
  constexpr int precision = 1000;  // both numbers are truncated to thousandths
  const int64_t dividend = int64_t(inFloat * precision);
  const int64_t divisor = int64_t(inMod * precision);
  const int64_t remainder = divisor ? dividend % divisor : dividend;
  return float(remainder) / precision;
}

void DzMath::LerpAim(engine::Ref<engine::Transform> t, Vector3 aimPosition, float lerpVal) {
  const engine::Quaternion aim = engine::LookRotation(aimPosition - t->Position());
  t->SetRotation(engine::Slerp(t->Rotation(), aim, lerpVal));
}
