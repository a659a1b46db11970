/*
 * Keeps a shared list of running impulses and computes how far they displace a given point at the
 * current time. Add starts an impulse at the current clock time, At sums up those that match a
 * channel mask, and ImpulseListener adds this sum to the state of its camera. Nothing is advanced
 * per frame, since each displacement follows from the clock and the distance alone.
 */
#include "engine/animation/Impulses.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"

namespace engine {

REGISTER(ImpulseListener);

namespace {
struct RunningImpulse {
  ImpulseDefinition definition;
  Vector3 position;
  Vector3 displacement;
  double start;  // Clock::time

  // Returns true once the impulse has passed everything within its range.
  bool IsOver() const { return Clock::time - start > definition.duration + definition.range / definition.propagationSpeed; }

  Vector3 DisplacementAt(Vector3 point) const {
    const float distance = Distance(point, position);
    const float delay = distance / definition.propagationSpeed;
    // Subtracts in double before the conversion to float, so that a large clock time doesn't cost
    // precision.
    const float time = float(Clock::time - start) - delay;  // s since the impulse has reached the point
    const bool isRunning = time >= 0 && time <= definition.duration;
    if (!isRunning || distance >= definition.range) return Vector3Zero;

    const float fadeLength = definition.range - definition.fullRadius;
    // With the default radii of 5 and 100, a distance of 52.5 gives a proximity of 0.5, which is
    // squared to a quarter of the strength. If both radii are equal, the division is never
    // reached, since points at or beyond the range have already returned.
    const float proximity = distance <= definition.fullRadius ? 1 : 1 - (distance - definition.fullRadius) / fadeLength;
    const float strength = definition.amplitude * proximity * proximity * definition.shape.Evaluate(time / definition.duration);
    return displacement * strength;
  }
};
}  // namespace
static Static<std::vector<RunningImpulse>> impulses;

void Impulses::Add(const ImpulseDefinition& definition, Vector3 position, Vector3 displacement) {
  // Finished impulses are removed only here. Until the next Add they stay in the list, but
  // contribute zero.
  std::erase_if(impulses, [](const RunningImpulse& impulse) { return impulse.IsOver(); });
  impulses.push_back({.definition = definition, .position = position, .displacement = displacement, .start = Clock::time});
}

Vector3 Impulses::At(Vector3 position, int channels) {
  Vector3 displacement(0);
  for (const RunningImpulse& impulse : impulses)
    if (impulse.definition.channel & channels) displacement += impulse.DisplacementAt(position);
  return displacement;
}

void ImpulseListener::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(channels);
}

void ImpulseListener::AfterStage(VirtualCamera&, CameraStage stage, CameraState& state, float) {
  // Acts in one stage only, so that the shake isn't added again in the others.
  if (stage == CameraStage::Noise) state.positionCorrection += Impulses::At(state.rawPosition, channels);
}

}  // namespace engine
