#include "game/race/cinematics/PathTracks.h"
#include <optional>
#include "engine/core/Transform.h"
#include "game/race/track/Paths.h"

using engine::Object, engine::Quaternion, engine::Ref, engine::TimelineDirector, engine::TimelineMoment, engine::Vector3;

namespace KovraEngine::Timeline {

// Returns the path to which a name in the director refers, or null.
static Ref<PathBase> PathOf(TimelineDirector& director, const std::string& name) {
  const Ref<Object> reference = director.Reference(name);
  engine::SceneObject* object = engine::BoundObject(reference);
  return object ? object->Get<PathBase>() : nullptr;
}

// ---- PathFollowTrack

namespace {
struct PathFollowBehaviour : engine::TimelineBehaviour {
  explicit PathFollowBehaviour(PathFollowTrack::Settings settings) : settings(std::move(settings)) {}
  const PathFollowTrack::Settings settings;
};
}  // namespace

void PathFollowTrack::Add(float start, float duration, Settings settings) {
  clips.push_back(
      {.name = settings.path, .start = start, .duration = duration, .behaviour = std::make_shared<PathFollowBehaviour>(settings)});
}

// Adds a weighted rotation to the sum. A quaternion and its negative describe the same rotation, so the sign nearer to the sum is
// used.
static Quaternion AddWeighted(Quaternion sum, Quaternion rotation, float weight) {
  rotation = engine::Normalized(rotation);
  return sum + rotation * (glm::dot(sum, rotation) < 0 ? -weight : weight);
}

void PathFollowTrack::EachFrame(TimelineDirector& director, Ref<Object> binding, const std::vector<RunningClip>& inputs) {
  engine::SceneObject* object = engine::BoundObject(binding);
  if (!object) return;
  engine::Transform& transform = *object->Transform();
  Vector3 positionSum(0);
  Quaternion rotationSum(0, 0, 0, 0);
  float totalWeight = 0, totalRotationWeight = 0;
  for (const RunningClip& input : inputs) {
    const Settings& settings = static_cast<const PathFollowBehaviour&>(*input.clip->behaviour).settings;
    const Ref<PathBase> path = PathOf(director, settings.path);
    if (!path) continue;
    // A startTime of 1 skips the first half of the path, one of 2 the first two thirds. The rest is spread over the clip.
    const float time = (settings.startTime + input.time / input.clip->duration) / (settings.startTime + 1);
    positionSum += (path->GetPosition(time) + settings.offset) * input.weight;
    totalWeight += input.weight;
    if (settings.rotate) {
      rotationSum = AddWeighted(rotationSum, path->GetRotation(time), input.weight);
      totalRotationWeight += input.weight;
    }
  }
  if (totalWeight > 0) transform.SetPosition(positionSum + transform.Position() * (1 - totalWeight));
  if (totalRotationWeight > 0)
    transform.SetRotation(engine::Normalized(AddWeighted(rotationSum, transform.Rotation(), 1 - totalRotationWeight)));
}

// ---- PathPlaybackTrack

namespace {
class PathPlaybackBehaviour : public engine::TimelineBehaviour {
 public:
  PathPlaybackBehaviour(std::string pathName, float start) : pathName(std::move(pathName)), start(start) {}
  void AtClipStart(const TimelineMoment&) override { startProgress.reset(); }
  void EachFrame(const TimelineMoment& moment) override {
    const engine::SceneObject* traveller = engine::BoundObject(moment.binding);
    const Ref<PathBase> path = traveller ? PathOf(moment.director, pathName) : nullptr;
    if (!path) return;
    const float progress = path->GetNormalizedTime(traveller->Transform()->Position());
    if (!startProgress) startProgress = progress;
    const float fraction = *startProgress < 1 ? engine::Clamp01((progress - *startProgress) / (1 - *startProgress)) : 1;
    moment.director.SetTime(start + moment.duration * fraction);
  }

 private:
  const std::string pathName;
  const float start;                   // when the clip begins, in s from the beginning of the timeline
  std::optional<float> startProgress;  // progress on the path when the clip began
};
}  // namespace

void PathPlaybackTrack::Add(float start, float duration, std::string path) {
  clips.push_back(
      {.name = path, .start = start, .duration = duration, .behaviour = std::make_shared<PathPlaybackBehaviour>(path, start)});
}

}  // namespace KovraEngine::Timeline
