#pragma once
#include <string>
#include <vector>
#include "engine/core/Curve.h"
#include "engine/core/Scene.h"

namespace engine {

enum class eShape : int;

// What moves on an object and below it over some time, and which operations are called on the way. Positions and angles are
// added to how things stood when the animation began, scales multiply them, so that a clip fits wherever its object lies.
//   "x" "y" "z" (units), "angle" (degrees in the plane), "turnX" "turnY", "scale" "scaleX" "scaleY", "alpha" (of a group or a
//   graphic, as it is), "active" (above 0.5), or any number that a component declares: "Camera.fieldOfView"
struct AnimationClip {
  struct Track {
    std::string path, property;  // path: below the animated object; "" is itself
    Curve curve;
  };
  struct Event {
    float time;  // "FlipCard(2)": on the components of the animated object that declare it
    std::string call;
  };
  std::string name;
  float length = 0;  // s
  bool loops = false;
  std::vector<Track> tracks;
  std::vector<Event> events;  // by time
};

// A clip on one object: shows it at any time.
class ClipPose {
 public:
  ClipPose() = default;
  ClipPose(const AnimationClip& clip, SceneObject& root);  // as it stands now is its rest
  void Show(float time, float weight = 1);                 // weight: between the rest and the clip
  void ShowRest();

 private:
  struct Target {
    const AnimationClip::Track* track;
    Ref<SceneObject> object;
    Ref<Component> component;
    int kind = 0;
    float rest = 0, shown = 0;
  };
  float Read(const Target& target) const;
  void Write(Target& target, float value);
  void FollowShape();
  std::vector<Target> targets;
  eShape shape{};  // of the screen, for which the rests hold
};

// Calls the events of a clip between two times: `from` itself only when the clip begins there.
void CallEvents(const AnimationClip& clip, SceneObject& root, float from, float to, bool begins);
// "FlipCard(2)" on whichever component of the object declares it. False: none does.
bool CallByName(SceneObject& object, std::string_view call);

// Plays one clip at a time on its object, with events that can be read.
class ClipPlayer : public Component {
 public:
  const AnimationClip* Clip() const { return clip; }
  void Play();
  void Stop();
  void Rewind() { time = 0; }
  void Sample();  // shows the present time, now
  bool IsPlaying() const { return playing; }
  float Time() const { return time; }
  void SetTime(float to) { time = to; }
  void SetSpeed(float to) { speed = to; }
  void SetUnscaled(bool to) { unscaled = to; }
  void Advance(float delta);
  void AtEnable() override;
  void AtDisable() override;

 private:
  const AnimationClip* clip = nullptr;
  ClipPose pose;
  float time = 0, speed = 1;
  bool playing = false, unscaled = false, begins = true;
};

}  // namespace engine
