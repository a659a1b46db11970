#include "engine/animation/Impulses.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"

namespace engine {

REGISTER(ImpulseListener);

void ImpulseListener::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(gain);
  FIELD(channels);
}

namespace {
struct RunningImpulse {
  ImpulseDefinition definition;
  Vector3 position;
  Vector3 displacement;
  double start;  // Clock::time
};
}  // namespace
static Static<std::vector<RunningImpulse>> impulses;

void Impulses::Add(const ImpulseDefinition& definition, Vector3 position, Vector3 displacement) {
  impulses.push_back({.definition = definition, .position = position, .displacement = displacement, .start = Clock::time});
}

Vector3 Impulses::At(Vector3 position, int channels) {
  const auto isOver = [](const RunningImpulse& i) {  // the impulse has passed everything within its range
    return Clock::time - i.start > i.definition.duration + i.definition.range / i.definition.propagationSpeed;
  };
  std::erase_if(impulses, isOver);
  Vector3 displacement(0);
  for (const RunningImpulse& i : impulses) {
    const ImpulseDefinition& d = i.definition;
    const float distance = Distance(position, i.position);
    const float time = float(Clock::time - i.start) -
        distance / d.propagationSpeed;  // s since the impulse has reached the position; below 0: it is still on its way
    if (!(d.channel & channels) || time < 0 || time > d.duration || distance >= d.range) continue;
    const float proximity = distance <= d.fullRadius ? 1 : 1 - (distance - d.fullRadius) / (d.range - d.fullRadius);
    displacement += i.displacement * (d.amplitude * proximity * proximity * d.shape.Evaluate(time / d.duration));
  }
  return displacement;
}

void ImpulseListener::AfterStage(VirtualCamera&, CameraStage stage, CameraState& state, float) {
  if (stage == CameraStage::Noise) state.positionCorrection += Impulses::At(state.rawPosition, channels) * gain;
}

}  // namespace engine
