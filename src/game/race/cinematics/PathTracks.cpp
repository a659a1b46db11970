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

// The weighted average of the poses on several paths. If their weights add up to less than 1, the object's own pose makes up the
// rest.
class PoseAverage {
 public:
  void AddPosition(Vector3 added, float weight) {
    position += added * weight;
    positionWeight += weight;
  }
  void AddRotation(Quaternion added, float weight) {
    added = engine::Normalized(added);
    // A quaternion and its negative describe the same rotation. The one that is nearer to the sum is added.
    const bool isOpposite = glm::dot(rotation, added) < 0;
    rotation = rotation + added * (isOpposite ? -weight : weight);
    rotationWeight += weight;
  }
  void ApplyTo(engine::Transform& transform) {
    if (positionWeight > 0) {
      AddPosition(transform.Position(), 1 - positionWeight);
      transform.SetPosition(position);
    }
    if (rotationWeight > 0) {
      AddRotation(transform.Rotation(), 1 - rotationWeight);
      transform.SetRotation(engine::Normalized(rotation));
    }
  }

 private:
  Vector3 position{0};
  float positionWeight = 0;
  Quaternion rotation{0, 0, 0, 0};
  float rotationWeight = 0;
};
}  // namespace

void PathFollowTrack::Add(float start, float duration, Settings settings) {
  clips.push_back(
      {.name = settings.path, .start = start, .duration = duration, .behaviour = std::make_shared<PathFollowBehaviour>(settings)});
}

void PathFollowTrack::EachFrame(TimelineDirector& director, Ref<Object> binding, const std::vector<RunningClip>& inputs) {
  engine::SceneObject* object = engine::BoundObject(binding);
  if (!object) return;
  PoseAverage average;
  for (const RunningClip& input : inputs) {
    const Settings& settings = static_cast<const PathFollowBehaviour&>(*input.clip->behaviour).settings;
    const Ref<PathBase> path = PathOf(director, settings.path);
    if (!path) continue;
    // The clip covers the path, except the beginning that startTime skips.
    const float clipProgress = input.time / input.clip->duration;
    const float pathProgress = (settings.startTime + clipProgress) / (settings.startTime + 1);
    average.AddPosition(path->GetPosition(pathProgress) + settings.offset, input.weight);
    if (settings.rotate) average.AddRotation(path->GetRotation(pathProgress), input.weight);
  }
  average.ApplyTo(*object->Transform());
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
    const float wholeWay = 1 - *startProgress;  // from where the clip began to the end of the path
    const float clipProgress = wholeWay > 0 ? engine::Clamp01((progress - *startProgress) / wholeWay) : 1;
    moment.director.SetTime(start + moment.duration * clipProgress);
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
