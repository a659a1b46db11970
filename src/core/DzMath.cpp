#include "core/DzMath.h"
#include "core/RandomNorv.h"
#include "engine/core/Hermite.h"

using engine::Quaternion, engine::Vector3;

engine::Static<bool> DzMath::usesKilometres{false};
static float Unit() { return DzMath::usesKilometres ? 1 : DzMath::KMToMiles; }
float DzMath::MetersToDistance(float meters) { return meters * .001f * Unit(); }
float DzMath::DistanceToMeters(float distance) { return distance / .001f / Unit(); }

bool DzMath::maybe() { return RandomNorv::Value() > .5f; }
float DzMath::rsplit() { return RandomNorv::Value() - .5f; }
float DzMath::rflip() { return maybe() ? -1 : 1; }
int DzMath::randomIntFromArray(const std::vector<int>& inArray) {
  if (inArray.empty()) throw std::out_of_range("randomIntFromArray: the array is empty");
  return int(RandomNorv::Value() * (float(inArray.size()) - .0001f));  // Value can be 1, which mustn't give an index past the end
}

float DzMath::modFloat(float inFloat, float inMod) {
  const int64_t a = int64_t(inFloat * 1000), m = int64_t(inMod * 1000);
  return float(m ? a % m : a) / 1000;
}

void DzMath::LerpAim(engine::Ref<engine::Transform> t, Vector3 aimPosition, float lerpVal) {
  t->SetRotation(engine::Slerp(t->Rotation(), engine::LookRotation(aimPosition - t->Position()), lerpVal));
}

Vector3 DzMath::CalculateBezierPoint(float t, Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3) {
  const float u = 1 - t;
  return u * u * u * p0 + 3 * u * u * t * p1 + 3 * u * t * t * p2 + t * t * t * p3;
}

float DzMath::getMagnitude(int x, int y) {
  const uint32_t a = uint32_t(std::abs(int64_t(x))), b = uint32_t(std::abs(int64_t(y)));
  return std::sqrt(float(int32_t(a * a + b * b)));
}

Vector3 QuadraticSplines::Hermite(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t) {
  return engine::Hermite(p1, .5f * (p2 - p0), p2, .5f * (p3 - p1), t);
}
