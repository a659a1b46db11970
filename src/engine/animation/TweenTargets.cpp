// The tweens of specific properties.
#include "engine/animation/Tween.h"
#include "engine/core/Random.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Material.h"

namespace engine {

// A tween that a function applies.
class FunctionTween final : public Tween {
 public:
  FunctionTween(float duration, std::function<void()> begin, std::function<void(float)> apply)
      : Tween(duration), begin(std::move(begin)), apply(std::move(apply)) {}
  static Ref<Tween> Make(Ref<Object> target, float duration, std::function<void()> begin, std::function<void(float)> apply) {
    return Run(new FunctionTween(duration, std::move(begin), std::move(apply)))->SetTarget(target);
  }

 private:
  void Begin() override { begin(); }
  void SwapStartAndEnd() override { backwards = !backwards; }
  void Apply(float progress) override { apply(backwards ? 1 - progress : progress); }
  std::function<void()> begin;
  std::function<void(float)> apply;
  bool backwards = false;
};

// Tweens a property by its getter and setter: the whole value, or one axis.
template <auto Get, auto Set, class T, class V> static Ref<Tween> TweenValue(Ref<T> target, V to, float duration) {
  return Tween::Value<V>(
      target, [target] { return V((target.Get()->*Get)()); }, [target](V v) { (target.Get()->*Set)(v); }, to, duration);
}
template <auto Get, auto Set, int axis, class T> static Ref<Tween> TweenAxis(Ref<T> target, float to, float duration) {
  return Tween::Value<float>(
      target, [target] { return (target.Get()->*Get)()[axis]; },
      [target](float v) {
        auto value = (target.Get()->*Get)();
        value[axis] = v;
        (target.Get()->*Set)(value);
      },
      to, duration);
}

#define WORLD &Transform::Position, &Transform::SetPosition
#define LOCAL &Transform::LocalPosition, &Transform::SetLocalPosition
#define ANCHORED &RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition
Ref<Tween> Tween::Move(Ref<Transform> t, Vector3 to, float duration) { return TweenValue<WORLD>(t, to, duration); }
Ref<Tween> Tween::MoveX(Ref<Transform> t, float to, float duration) { return TweenAxis<WORLD, 0>(t, to, duration); }
Ref<Tween> Tween::MoveY(Ref<Transform> t, float to, float duration) { return TweenAxis<WORLD, 1>(t, to, duration); }
Ref<Tween> Tween::LocalMoveX(Ref<Transform> t, float to, float duration) { return TweenAxis<LOCAL, 0>(t, to, duration); }
Ref<Tween> Tween::LocalMoveY(Ref<Transform> t, float to, float duration) { return TweenAxis<LOCAL, 1>(t, to, duration); }
Ref<Tween> Tween::AnchorMove(Ref<RectTransform> t, Vector2 to, float duration) { return TweenValue<ANCHORED>(t, to, duration); }
Ref<Tween> Tween::AnchorMoveX(Ref<RectTransform> t, float to, float duration) { return TweenAxis<ANCHORED, 0>(t, to, duration); }
Ref<Tween> Tween::AnchorMoveY(Ref<RectTransform> t, float to, float duration) { return TweenAxis<ANCHORED, 1>(t, to, duration); }
Ref<Tween> Tween::Size(Ref<RectTransform> t, Vector2 to, float duration) {
  return TweenValue<&RectTransform::SizeDelta, &RectTransform::SetSizeDelta>(t, to, duration);
}
Ref<Tween> Tween::Scale(Ref<Transform> t, Vector3 to, float duration) {
  return TweenValue<&Transform::LocalScale, &Transform::SetLocalScale>(t, to, duration);
}
Ref<Tween> Tween::Scale(Ref<Transform> t, float to, float duration) { return Scale(t, Vector3(to), duration); }
Ref<Tween> Tween::Tint(Ref<Graphic> t, Color to, float duration) {
  return TweenValue<&Graphic::GetColor, &Graphic::SetColor>(t, to, duration);
}
Ref<Tween> Tween::Fade(Ref<Graphic> t, float to, float duration) {
  return TweenValue<&Graphic::Alpha, &Graphic::SetAlpha>(t, to, duration);
}
Ref<Tween> Tween::Fade(Ref<CanvasGroup> t, float to, float duration) {
  return TweenValue<&CanvasGroup::Alpha, &CanvasGroup::SetAlpha>(t, to, duration);
}
Ref<Tween> Tween::Fill(Ref<Image> t, float to, float duration) {
  return TweenValue<&Image::FillAmount, &Image::SetFillAmount>(t, to, duration);
}
Ref<Tween> Tween::Float(Ref<Material> t, PropertyId id, float to, float duration) {
  return Value<float>(
      t, [=] { return t->GetFloat(id); }, [=](float v) { t->SetFloat(id, v); }, to, duration);
}
Ref<Tween> Tween::Tint(Ref<Material> t, PropertyId id, Color to, float duration) {
  return Value<Color>(
      t, [=] { return t->GetColor(id); }, [=](Color v) { t->SetColor(id, v); }, to, duration);
}

// ---- rotation

static Ref<Tween> TweenAngles(Ref<Transform> t, Vector3 angles, float duration, RotateMode mode, Vector3 (Transform::*get)() const,
    void (Transform::*set)(Vector3)) {
  auto start = std::make_shared<Vector3>(), difference = std::make_shared<Vector3>();
  auto startRotation = std::make_shared<Quaternion>();
  auto begin = [=] {
    *start = (t.Get()->*get)();
    *startRotation = t->LocalRotation();
    *difference = angles - *start;
    if (mode == RotateMode::Fast)
      for (int i = 0; i < 3; ++i) (*difference)[i] = DeltaAngle((*start)[i], angles[i]);
  };
  return FunctionTween::Make(t, duration, begin, [=](float progress) {
    if (mode == RotateMode::LocalAxisAdd) t->SetLocalRotation(*startRotation * Euler(angles * progress));
    else (t.Get()->*set)(*start + *difference * progress);
  });
}
Ref<Tween> Tween::Rotate(Ref<Transform> t, Vector3 angles, float duration, RotateMode mode) {
  return TweenAngles(t, angles, duration, mode, &Transform::EulerAngles, &Transform::SetEulerAngles);
}
Ref<Tween> Tween::LocalRotate(Ref<Transform> t, Vector3 angles, float duration, RotateMode mode) {
  return TweenAngles(t, angles, duration, mode, &Transform::LocalEulerAngles, &Transform::SetLocalEulerAngles);
}

// ---- punches and shakes, which return to the start value

Ref<Tween> Tween::PunchScale(Ref<Transform> t, Vector3 by, float duration, const PunchOptions& options) {
  auto start = std::make_shared<Vector3>();
  const float swings = std::max(2.f, std::floor(float(options.vibrato) * duration));  // half-waves
  return FunctionTween::Make(
      t, duration, [=] { *start = t->LocalScale(); },
      [=, elasticity = options.elasticity](float progress) {
        const float wave = std::sin(progress * swings * Pi) * (1 - progress);
        t->SetLocalScale(*start + by * (wave < 0 ? wave * elasticity : wave));
      })
      ->SetEase(Ease::Linear);
}

static Static<int32_t> shakeCount;

Ref<Tween> Tween::ShakePosition(Ref<Transform> t, Vector3 by, float duration, const ShakeOptions& options) {
  RandomGenerator random(++shakeCount);  // a generator of its own, so that shakes don't change the game's random numbers
  auto start = std::make_shared<Vector3>(), lastPosition = std::make_shared<Vector3>();
  std::vector<Vector3> points{Vector3(0)};
  const int swings = std::max(2, int(float(options.vibrato) * duration));
  float angle = random.Range(0.f, 360.f);
  for (int i = 1; i < swings; ++i) {
    const float remaining = options.fadeOut ? 1 - float(i) / float(swings) : 1;
    points.push_back(by * remaining * Vector3(std::cos(angle * Deg2Rad), std::sin(angle * Deg2Rad), std::cos(angle * Deg2Rad)));
    angle += 180 + random.Range(-options.randomness, options.randomness);
  }
  points.push_back(Vector3(0));
  return FunctionTween::Make(
      t, duration,
      [=] {
        *start = t->LocalPosition();
        *lastPosition = *start;
      },
      [=, snapping = options.snapping](float progress) {
        // If the target was moved meanwhile, because the device was turned, it shakes around its new position. Another shake would
        // count as such a move, too, so the previous one has to end first.
        constexpr float tolerance = .001f;
        if (Distance(t->LocalPosition(), *lastPosition) > tolerance) *start = t->LocalPosition();
        const float position = progress * float(points.size() - 1);
        const size_t i = std::min(size_t(position), points.size() - 2);
        Vector3 shaken = *start + Lerp(points[i], points[i + 1], position - float(i));
        if (snapping) shaken = glm::round(shaken);
        *lastPosition = progress >= 1 ? *start : shaken;
        t->SetLocalPosition(*lastPosition);
      })
      ->SetEase(Ease::Linear);
}

Ref<Tween> Tween::Delay(float seconds, Callback<> call) {
  return FunctionTween::Make(
      nullptr, seconds, [] {}, [](float) {})
      ->OnLoop(std::move(call));
}

}  // namespace engine
