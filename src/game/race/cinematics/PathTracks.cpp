#include "game/race/cinematics/PathTracks.h"
#include <optional>
#include "engine/core/Transform.h"
#include "game/race/track/Paths.h"

using engine::Object, engine::Quaternion, engine::Ref, engine::TimelineDirector, engine::TimelineMoment, engine::Vector3;

namespace KovraEngine::Timeline {

static Ref<PathBase> PathOf(TimelineDirector& director, const std::string& name) {
  const Ref<Object> found = director.Reference(name);
  engine::SceneObject* object = engine::BoundObject(found);
  return object ? object->Get<PathBase>() : nullptr;
}

// ---- PathFollowTrack

namespace {
struct Riding : engine::TimelineBehaviour {
  explicit Riding(PathFollowTrack::Ride ride) : ride(std::move(ride)) {}
  const PathFollowTrack::Ride ride;
};
}  // namespace
void PathFollowTrack::Add(float start, float duration, Ride ride) {
  clips.push_back({ride.path, start, duration, 0, 0, std::make_shared<Riding>(ride)});
}

// A quaternion and its negative describe the same rotation: uses the sign nearer to the sum.
static Quaternion Blend(Quaternion sum, Quaternion turn, float weight) {
  turn = engine::Normalized(turn);
  return sum + turn * (glm::dot(sum, turn) < 0 ? -weight : weight);
}

void PathFollowTrack::EachFrame(TimelineDirector& director, Ref<Object> binding, const std::vector<Input>& inputs) {
  engine::SceneObject* object = engine::BoundObject(binding);
  if (!object) return;
  engine::Transform& place = *object->Transform();
  Vector3 position(0);
  Quaternion rotation(0, 0, 0, 0);
  float moved = 0, turned = 0;  // sums of weights
  for (const Input& input : inputs) {
    const Ride& ride = static_cast<const Riding&>(*input.clip->behaviour).ride;
    const Ref<PathBase> path = PathOf(director, ride.path);
    if (!path) continue;
    const float time = (ride.startTime + input.time / input.clip->duration) / (ride.startTime + 1);
    position += (path->GetPosition(time) + ride.offset) * input.weight;
    moved += input.weight;
    if (ride.rotate) {
      rotation = Blend(rotation, path->GetRotation(time), input.weight);
      turned += input.weight;
    }
  }
  if (moved > 0) place.SetPosition(position + place.Position() * (1 - moved));
  if (turned > 0) place.SetRotation(engine::Normalized(Blend(rotation, place.Rotation(), 1 - turned)));
}

// ---- PathPlaybackTrack

namespace {
class PathPlayback : public engine::TimelineBehaviour {
 public:
  PathPlayback(std::string path, float start) : path(std::move(path)), start(start) {}
  void AtClipStart(const TimelineMoment&) override { from.reset(); }
  void EachFrame(const TimelineMoment& now) override {
    const engine::SceneObject* traveller = engine::BoundObject(now.binding);
    const Ref<PathBase> way = traveller ? PathOf(now.director, path) : nullptr;
    if (!way) return;
    const float progress = way->GetNormalizedTime(traveller->Transform()->Position());
    if (!from) from = progress;
    const float share = *from < 1 ? engine::Clamp01((progress - *from) / (1 - *from)) : 1;
    now.director.SetTime(start + now.duration * share);
  }

 private:
  const std::string path;
  const float start;          // s in the timeline
  std::optional<float> from;  // progress on the path when the clip began
};
}  // namespace
void PathPlaybackTrack::Add(float start, float duration, std::string path) {
  clips.push_back({path, start, duration, 0, 0, std::make_shared<PathPlayback>(path, start)});
}

}  // namespace KovraEngine::Timeline
