#pragma once
#include <cmath>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "engine/animation/Ease.h"
#include "engine/core/Callback.h"
#include "engine/core/Color.h"
#include "engine/core/Curve.h"
#include "engine/core/Maths.h"
#include "engine/core/Object.h"

namespace engine {

class CanvasGroup;
class Graphic;
class Image;
class Material;
class RectTransform;
class Transform;
struct PropertyId;

ENUM(LoopType, Restart, Yoyo);  // Yoyo: every second loop runs backwards
// Fast takes the shortest way to the given angles. FastBeyond360 also makes their full turns: 720 means two. LocalAxisAdd turns by
// the given angles, about the object's own axes.
ENUM(RotateMode, Fast, FastBeyond360, LocalAxisAdd);
ENUM(TweenUpdate, Frame, Step);  // when a tween advances: in each frame, or in each physics step

struct PunchOptions {
  int vibrato = 10;      // swings per second
  float elasticity = 1;  // strength of the swings to the other side, 0 to 1
};
struct ShakeOptions {
  int vibrato = 10;       // swings per second
  float randomness = 90;  // degrees by which a swing may deviate from the opposite direction of the last one
  bool fadeOut = true;    // the swings become weaker
};

// Changes a value over time:
//   Tween::Scale(panel, 0.8f, 0.2f)->SetEase(Ease::OutBack)->SetUnscaled()->OnComplete(To<&Popup::OnClosed>(this));
// A tween starts with the next update, also while its target is inactive. It ends without callbacks if its target is destroyed, and
// skips callbacks whose owner is destroyed. By default it decelerates towards its end, follows game time, and is destroyed once it
// has ended, so that every Ref to it is null.
class Tween : public Object {
 public:
  // ---- creation: target, end value, duration in s
  static Ref<Tween> Move(Ref<Transform> target, Vector3 to, float duration);  // `to` is in world coordinates
  static Ref<Tween> MoveX(Ref<Transform> target, float to, float duration);
  static Ref<Tween> MoveY(Ref<Transform> target, float to, float duration);
  static Ref<Tween> LocalMoveX(Ref<Transform> target, float to, float duration);
  static Ref<Tween> LocalMoveY(Ref<Transform> target, float to, float duration);
  static Ref<Tween> AnchorMove(Ref<RectTransform> target, Vector2 to, float duration);
  static Ref<Tween> AnchorMoveX(Ref<RectTransform> target, float to, float duration);
  static Ref<Tween> AnchorMoveY(Ref<RectTransform> target, float to, float duration);
  static Ref<Tween> Size(Ref<RectTransform> target, Vector2 sizeDelta, float duration);
  static Ref<Tween> Scale(Ref<Transform> target, Vector3 to, float duration);
  static Ref<Tween> Scale(Ref<Transform> target, float to, float duration);
  static Ref<Tween> Rotate(Ref<Transform> target, Vector3 angles, float duration, RotateMode mode = RotateMode::Fast);
  static Ref<Tween> LocalRotate(Ref<Transform> target, Vector3 angles, float duration, RotateMode mode = RotateMode::Fast);
  static Ref<Tween> Tint(Ref<Graphic> target, Color to, float duration);
  static Ref<Tween> Fade(Ref<Graphic> target, float alpha, float duration);
  static Ref<Tween> Fade(Ref<CanvasGroup> target, float alpha, float duration);
  static Ref<Tween> Fill(Ref<Image> target, float amount, float duration);
  static Ref<Tween> Float(Ref<Material> target, PropertyId value, float to, float duration);
  static Ref<Tween> Tint(Ref<Material> target, PropertyId value, Color to, float duration);
  // Animates any other value. The tween ends when `target` is destroyed. KillAll, Find and IsTweening look it up by `target`.
  template <class V>
  static Ref<Tween> Value(
      Ref<Object> target, std::function<V()> get, std::function<void(V)> set, std::type_identity_t<V> to, float duration);
  // Animates a number between two given values. `set` is called with the current value.
  static Ref<Tween> Value(Ref<Object> target, float from, float to, float duration, std::function<void(float)> set);
  // PunchScale and ShakePosition swing by `by` around the current value, and end at that value.
  static Ref<Tween> PunchScale(Ref<Transform> target, Vector3 by, float duration, const PunchOptions& options = {});
  static Ref<Tween> ShakePosition(Ref<Transform> target, Vector3 by, float duration, const ShakeOptions& options = {});
  static Ref<Tween> Delay(float seconds, Callback<> call);  // calls a function after a delay; with loops, repeatedly

  // ---- settings; each returns the tween, so that calls can be chained
  // SetRelative and SetSpeedBased have no effect on rotations, punches and shakes, and must come before From.
  Ref<Tween> SetRelative();    // the given value is added to the current one
  Ref<Tween> SetSpeedBased();  // the given duration is a speed, in units per second
  Ref<Tween> From();           // starts at the given value, applied at once, and ends at the current one
  Ref<Tween> SetEase(Ease to, float overshoot = defaultOvershoot);
  Ref<Tween> SetEase(const Curve& to);  // from 0 to 1 over a time of 1; values may exceed that range
  Ref<Tween> SetDelay(float seconds);
  Ref<Tween> SetLoops(int count, LoopType type = LoopType::Restart);  // -1: endless
  Ref<Tween> SetUnscaled(bool to = true);  // true: runs in real time, also while the game is paused; not for TweenUpdate::Step
  Ref<Tween> SetUpdate(TweenUpdate to);
  Ref<Tween> SetTimeScale(float to);
  Ref<Tween> SetAutoKill(bool to);  // false: isn't destroyed at its end, so that it can run again
  Ref<Tween> SetId(std::string to);
  // Sets another object with which the tween ends, and by which KillAll, Find and IsTweening find it. By default, that is the
  // object whose value it changes.
  Ref<Tween> SetTarget(Ref<Object> to);
  Ref<Tween> OnStart(Callback<> call);  // called when the delay is over
  Ref<Tween> OnUpdate(Callback<> call);
  Ref<Tween> OnLoop(Callback<> call);  // called at the end of each loop, including the last
  Ref<Tween> OnComplete(Callback<> call);
  Ref<Tween> OnKill(Callback<> call);  // called by Kill, and when the tween is destroyed after its end

  // ---- control
  Ref<Tween> Play();
  Ref<Tween> Pause();
  void Restart();  // starts again from the start values, after the same delay
  void Rewind();   // restores the start values and waits for Play
  // Four ways to end a tween early:
  void Kill();  // leaves the value as it is; only OnKill is called
  // Jumps to the end, and calls OnComplete. Skips the callbacks that are still ahead on a sequence's timeline. No effect on endless
  // tweens.
  void Complete();
  void CompleteWithCallbacks();  // the same, but also calls the callbacks that are still ahead
  void CompleteAndKill();        // Complete, then Kill, even if SetAutoKill keeps the tween; an endless one is only killed

  bool IsPlaying() const { return isPlaying && !isDone; }
  bool IsDone() const { return isDone; }  // co_await calls this, too
  bool HasStarted() const { return hasStarted; }
  float Duration() const { return duration; }  // length of one loop, s
  float Length() const;                        // including delay and loops; Infinity if endless
  float Elapsed() const { return position; }   // s, including loops
  float ElapsedFraction() const;               // share of all loops that has passed, 0 to 1; if endless, of the current loop
  Ref<Object> Target() const { return target; }

  // target: exactly this object; a RectTransform and its Image are two targets
  static void KillAll(Ref<Object> target);
  static void KillAll(std::string_view id);
  static void CompleteAndKillAll(Ref<Object> target);
  static void CompleteAndKillAll(std::string_view id);
  static bool IsTweening(Ref<Object> target);
  static Ref<Tween> Find(std::string_view id, Ref<Object> target);  // the first that runs; null if there is none

  static void AdvanceAll(TweenUpdate type);  // called by the engine in each frame, and in each physics step

 protected:
  friend class Sequence;
  explicit Tween(float duration) : duration(duration) {}
  static Ref<Tween> Run(Tween* tween);           // takes ownership
  static Owned<Tween> Detach(Ref<Tween> tween);  // removes it from the running tweens

  virtual void ReadEnds() {}  // reads the start value from the target, and computes the end value from it
  virtual void SwapStartAndEnd() {}
  virtual void Apply(float progress) = 0;  // progress: after easing
  virtual void BeginLoop() {}              // prepares a further loop, from the start value
  virtual void SetInnerCallbacks(bool) {}  // for a sequence: whether the callbacks on its timeline are called

  float duration;  // s, of one loop; if isSpeedBased, units per second until ReadEnds
  bool isRelative = false;
  bool isSpeedBased = false;

 private:
  void Advance(float delta);
  void Start();
  // Only the next three functions and Rewind change `position` and `loop`, which have to fit together.
  void Seek(float to, bool withCallbacks);  // moves to this position, through all loops in between
  void FinishLoops(int newLoop, bool withCallbacks);
  void ShortenPosition();
  void ApplyAt(float timeInLoop, int loop);
  virtual void ApplyStart() { ApplyAt(0, 0); }
  void InvokeCallback(const Callback<>& call);
  void Remove();
  float TotalDuration() const;  // s, of all loops, without the delay; Infinity if endless
  int LoopAt(float to) const;
  bool HasLostTarget() const { return hasTarget && !target; }  // the target was destroyed

  // ---- settings
  Ref<Object> target;
  bool hasTarget = false;  // a target was set, even if it is destroyed by now
  std::string id;
  bool autoKill = true;
  TweenUpdate update = TweenUpdate::Frame;
  bool isUnscaled = false;
  float timeScale = 1;
  float delay = 0;  // s
  int loops = 1;    // -1: endless
  LoopType loopType = LoopType::Restart;
  Ease ease = Ease::OutQuad;
  float overshoot = defaultOvershoot;
  Curve curve;  // replaces `ease` unless it is empty
  Callback<> onStart;
  Callback<> onUpdate;
  Callback<> onLoop;
  Callback<> onComplete;
  Callback<> onKill;

  // ---- state
  bool areEndsKnown = false;  // the start and end values are known
  bool hasStarted = false;
  bool isPlaying = true;
  bool isDone = false;
  float delayElapsed = 0;  // s
  float position = 0;      // s, including loops
  int loop = 0;            // the current one, from 0
  static constexpr size_t notRunning = SIZE_MAX;
  size_t slot = notRunning;  // index among the running tweens
};

// Kills a tween unless the reference is null.
inline void Kill(Ref<Tween> tween) {
  if (tween) tween->Kill();
}
inline void CompleteAndKill(Ref<Tween> tween) {
  if (tween) tween->CompleteAndKill();
}

// The tween that Tween::Value creates, for a value of any type.
template <class V> class ValueTween final : public Tween {
 public:
  ValueTween(std::function<V()> get, std::function<void(V)> set, V to, float duration)
      : Tween(duration), get(std::move(get)), set(std::move(set)), to(to) {}

 private:
  static V Interpolate(const V& a, const V& b, float progress) {
    if constexpr (std::is_same_v<V, Color>) return a.Mix(b, progress);
    else if constexpr (std::is_integral_v<V>) return V(std::nearbyint(double(a) + double(b - a) * progress));
    else return V(a + (b - a) * progress);
  }
  static V Sum(const V& a, const V& b) {
    if constexpr (std::is_same_v<V, Color>) return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a};
    else return a + b;
  }
  static float DistanceBetween(const V& a, const V& b) {
    if constexpr (std::is_arithmetic_v<V>) return std::abs(float(b - a));
    else if constexpr (std::is_same_v<V, Color>) return Distance(Vector4(a.r, a.g, a.b, a.a), Vector4(b.r, b.g, b.b, b.a));
    else return Distance(a, b);
  }

  void ReadEnds() override {
    from = get();
    if (isRelative) to = Sum(from, to);
    if (isSpeedBased) {
      const float speed = duration;
      duration = speed > 0 ? DistanceBetween(from, to) / speed : 0;
    }
  }
  void SwapStartAndEnd() override { std::swap(from, to); }
  void Apply(float progress) override { set(Interpolate(from, to, progress)); }

  std::function<V()> get;
  std::function<void(V)> set;
  V from{};
  V to;
};

template <class V>
Ref<Tween> Tween::Value(
    Ref<Object> target, std::function<V()> get, std::function<void(V)> set, std::type_identity_t<V> to, float duration) {
  return Run(new ValueTween<V>(std::move(get), std::move(set), to, duration))->SetTarget(target);
}

}  // namespace engine
