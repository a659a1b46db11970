// The tweens of specific properties.
#include "engine/animation/Tween.h"
#include "engine/core/Random.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Material.h"

namespace engine {

namespace {

// The getter and setter of a property that can be animated.
template <class G, class S> struct Accessors {
  G get;
  S set;
};
constexpr Accessors worldPosition{&Transform::Position, &Transform::SetPosition};
constexpr Accessors localPosition{&Transform::LocalPosition, &Transform::SetLocalPosition};
constexpr Accessors localScale{&Transform::LocalScale, &Transform::SetLocalScale};
constexpr Accessors anchoredPosition{&RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition};
constexpr Accessors sizeDelta{&RectTransform::SizeDelta, &RectTransform::SetSizeDelta};
constexpr Accessors graphicColor{&Graphic::GetColor, &Graphic::SetColor};
constexpr Accessors graphicAlpha{&Graphic::Alpha, &Graphic::SetAlpha};
constexpr Accessors groupAlpha{&CanvasGroup::Alpha, &CanvasGroup::SetAlpha};
constexpr Accessors fillAmount{&Image::FillAmount, &Image::SetFillAmount};

}  // namespace

Ref<Tween> Tween::Value(Ref<Object> target, float from, float to, float duration, std::function<void(float)> set) {
  const auto current = std::make_shared<float>(from);  // the current value; the tween reads it when it starts
  const auto setCurrent = [current, set = std::move(set)](float value) {
    *current = value;
    set(value);
  };
  return Value<float>(
      target, [current] { return *current; }, setCurrent, to, duration);
}

// accessors: one of the Accessors above
template <auto accessors, class T, class V> static Ref<Tween> TweenValue(Ref<T> target, V to, float duration) {
  return Tween::Value<V>(
      target, [target] { return V((target.Get()->*accessors.get)()); }, [target](V v) { (target.Get()->*accessors.set)(v); }, to,
      duration);
}

template <auto accessors, int axis, class T> static Ref<Tween> TweenAxis(Ref<T> target, float to, float duration) {
  return Tween::Value<float>(
      target, [target] { return (target.Get()->*accessors.get)()[axis]; },
      [target](float v) {
        auto value = (target.Get()->*accessors.get)();
        value[axis] = v;
        (target.Get()->*accessors.set)(value);
      },
      to, duration);
}

Ref<Tween> Tween::Move(Ref<Transform> t, Vector3 to, float duration) { return TweenValue<worldPosition>(t, to, duration); }
Ref<Tween> Tween::MoveX(Ref<Transform> t, float to, float duration) { return TweenAxis<worldPosition, 0>(t, to, duration); }
Ref<Tween> Tween::MoveY(Ref<Transform> t, float to, float duration) { return TweenAxis<worldPosition, 1>(t, to, duration); }
Ref<Tween> Tween::LocalMoveX(Ref<Transform> t, float to, float duration) { return TweenAxis<localPosition, 0>(t, to, duration); }
Ref<Tween> Tween::LocalMoveY(Ref<Transform> t, float to, float duration) { return TweenAxis<localPosition, 1>(t, to, duration); }
Ref<Tween> Tween::AnchorMove(Ref<RectTransform> t, Vector2 to, float duration) {
  return TweenValue<anchoredPosition>(t, to, duration);
}
Ref<Tween> Tween::AnchorMoveX(Ref<RectTransform> t, float to, float duration) {
  return TweenAxis<anchoredPosition, 0>(t, to, duration);
}
Ref<Tween> Tween::AnchorMoveY(Ref<RectTransform> t, float to, float duration) {
  return TweenAxis<anchoredPosition, 1>(t, to, duration);
}
Ref<Tween> Tween::Size(Ref<RectTransform> t, Vector2 to, float duration) { return TweenValue<sizeDelta>(t, to, duration); }
Ref<Tween> Tween::Scale(Ref<Transform> t, Vector3 to, float duration) { return TweenValue<localScale>(t, to, duration); }
Ref<Tween> Tween::Scale(Ref<Transform> t, float to, float duration) { return Scale(t, Vector3(to), duration); }
Ref<Tween> Tween::Tint(Ref<Graphic> t, Color to, float duration) { return TweenValue<graphicColor>(t, to, duration); }
Ref<Tween> Tween::Fade(Ref<Graphic> t, float to, float duration) { return TweenValue<graphicAlpha>(t, to, duration); }
Ref<Tween> Tween::Fade(Ref<CanvasGroup> t, float to, float duration) { return TweenValue<groupAlpha>(t, to, duration); }
Ref<Tween> Tween::Fill(Ref<Image> t, float to, float duration) { return TweenValue<fillAmount>(t, to, duration); }
Ref<Tween> Tween::Float(Ref<Material> t, PropertyId id, float to, float duration) {
  return Value<float>(
      t, [=] { return t->GetFloat(id); }, [=](float v) { t->SetFloat(id, v); }, to, duration);
}
Ref<Tween> Tween::Tint(Ref<Material> t, PropertyId id, Color to, float duration) {
  return Value<Color>(
      t, [=] { return t->GetColor(id); }, [=](Color v) { t->SetColor(id, v); }, to, duration);
}

// ---- punches, shakes and other movements without an end value

namespace {

// Base class of the tweens below. Tween::From makes them run backwards.
class MovementTween : public Tween {
 protected:
  using Tween::Tween;
  virtual void Show(float progress) = 0;

 private:
  void SwapStartAndEnd() override { isBackwards = !isBackwards; }
  void Apply(float progress) final { Show(isBackwards ? 1 - progress : progress); }
  bool isBackwards = false;
};

class RotationTween final : public MovementTween {
 public:
  // Functions that read and write the angles: either those in the world, or those relative to the parent.
  using GetAngles = Vector3 (Transform::*)() const;
  using SetAngles = void (Transform::*)(Vector3);
  RotationTween(Ref<Transform> transform, Vector3 angles, float duration, RotateMode mode, GetAngles get, SetAngles set)
      : MovementTween(duration), transform(transform), angles(angles), mode(mode), get(get), set(set) {}

 private:
  void ReadEnds() override {
    start = (transform.Get()->*get)();
    difference = angles - start;
    if (mode == RotateMode::Fast)  // takes the shorter way about each axis
      for (int axis = 0; axis < 3; ++axis) difference[axis] = DeltaAngle(start[axis], angles[axis]);
  }
  void Show(float progress) override { (transform.Get()->*set)(start + difference * progress); }

  const Ref<Transform> transform;
  const Vector3 angles;
  const RotateMode mode;
  const GetAngles get;
  const SetAngles set;
  Vector3 start{0};
  Vector3 difference{0};
};

// Turns by the given angles about the object's own axes: RotateMode::LocalAxisAdd.
class LocalAxisTween final : public MovementTween {
 public:
  LocalAxisTween(Ref<Transform> transform, Vector3 angles, float duration)
      : MovementTween(duration), transform(transform), angles(angles) {}

 private:
  void ReadEnds() override { start = transform->LocalRotation(); }
  void Show(float progress) override { transform->SetLocalRotation(start * Euler(angles * progress)); }

  const Ref<Transform> transform;
  const Vector3 angles;
  Quaternion start{1, 0, 0, 0};
};

class PunchTween final : public MovementTween {
 public:
  // A swing is half a wave. There is at least one to each side.
  PunchTween(Ref<Transform> transform, Vector3 by, float duration, const PunchOptions& options)
      : MovementTween(duration),
        transform(transform),
        by(by),
        elasticity(options.elasticity),
        halfWaves(std::max(2.f, std::floor(float(options.vibrato) * duration))) {}

 private:
  void ReadEnds() override { start = transform->LocalScale(); }
  void Show(float progress) override {
    const float wave = std::sin(progress * halfWaves * Pi) * (1 - progress);
    transform->SetLocalScale(start + by * (wave < 0 ? wave * elasticity : wave));
  }

  const Ref<Transform> transform;
  const Vector3 by;
  const float elasticity;
  const float halfWaves;
  Vector3 start{0};
};

// Returns the positions that a shaken object passes, relative to its start: swings to opposite sides, then back to the start.
std::vector<Vector3> ShakePoints(Vector3 by, float duration, const ShakeOptions& options) {
  // a generator of its own, so that shakes don't change the game's random numbers
  static Static<int32_t> shakeCount;
  RandomGenerator random(++shakeCount);

  std::vector<Vector3> points{Vector3(0)};
  const int swings = std::max(2, int(float(options.vibrato) * duration));
  float angle = random.Range(0.f, 360.f);
  for (int i = 1; i < swings; ++i) {
    const float strength = options.fadeOut ? 1 - float(i) / float(swings) : 1;
    const float x = std::cos(angle * Deg2Rad);
    const float y = std::sin(angle * Deg2Rad);
    points.push_back(by * strength * Vector3(x, y, /*z=*/x));  // z moves with x, so that the target shakes in one plane
    angle += 180 + random.Range(-options.randomness, options.randomness);
  }
  points.push_back(Vector3(0));
  return points;
}

class ShakeTween final : public MovementTween {
 public:
  ShakeTween(Ref<Transform> transform, Vector3 by, float duration, const ShakeOptions& options)
      : MovementTween(duration), transform(transform), points(ShakePoints(by, duration, options)) {}

 private:
  void ReadEnds() override { start = lastPosition = transform->LocalPosition(); }
  void Show(float progress) override {
    // If something else has moved the target, for example because the device was turned, the target shakes around its new position.
    // Two simultaneous shakes of a target would disturb each other, so callers have to end the first one before the second.
    constexpr float tolerance = .001f;
    if (Distance(transform->LocalPosition(), lastPosition) > tolerance) start = transform->LocalPosition();

    const float position = progress * float(points.size() - 1);
    const size_t i = std::min(size_t(position), points.size() - 2);
    const Vector3 shaken = start + Lerp(points[i], points[i + 1], position - float(i));
    lastPosition = progress >= 1 ? start : shaken;
    transform->SetLocalPosition(lastPosition);
  }

  const Ref<Transform> transform;
  const std::vector<Vector3> points;  // relative to `start`
  Vector3 start{0};
  Vector3 lastPosition{0};
};

class DelayTween final : public Tween {  // changes nothing; only calls a function at its end
 public:
  using Tween::Tween;

 private:
  void Apply(float) override {}
};

}  // namespace

Ref<Tween> Tween::Rotate(Ref<Transform> t, Vector3 angles, float duration, RotateMode mode) {
  if (mode == RotateMode::LocalAxisAdd) return Run(new LocalAxisTween(t, angles, duration))->SetTarget(t);
  return Run(new RotationTween(t, angles, duration, mode, &Transform::EulerAngles, &Transform::SetEulerAngles))->SetTarget(t);
}

Ref<Tween> Tween::LocalRotate(Ref<Transform> t, Vector3 angles, float duration, RotateMode mode) {
  if (mode == RotateMode::LocalAxisAdd) return Run(new LocalAxisTween(t, angles, duration))->SetTarget(t);
  return Run(new RotationTween(t, angles, duration, mode, &Transform::LocalEulerAngles, &Transform::SetLocalEulerAngles))
      ->SetTarget(t);
}

Ref<Tween> Tween::PunchScale(Ref<Transform> t, Vector3 by, float duration, const PunchOptions& options) {
  return Run(new PunchTween(t, by, duration, options))->SetTarget(t)->SetEase(Ease::Linear);
}

Ref<Tween> Tween::ShakePosition(Ref<Transform> t, Vector3 by, float duration, const ShakeOptions& options) {
  return Run(new ShakeTween(t, by, duration, options))->SetTarget(t)->SetEase(Ease::Linear);
}

// The function is called at the end of each loop, not only of the last one, so that SetLoops repeats it.
Ref<Tween> Tween::Delay(float seconds, Callback<> call) { return Run(new DelayTween(seconds))->OnLoop(std::move(call)); }

}  // namespace engine
