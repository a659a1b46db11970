/*
 * Holds small visual effects for interface pictures: a tint for a whole group, pictures whose
 * fields feed a shader, a sheen that crosses a picture, and textures that scroll or play a sprite
 * sheet. The tint and the shader pictures push stored values to their targets in UpdateTint and
 * Apply, while the others are driven by the clock, by tweens or by a routine in Timers. The
 * effects share no state with each other.
 */
#include "toolkit/widgets/ImageEffects.h"
#include "core/Timers.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/render/Material.h"

using namespace engine;

namespace UI {

REGISTER(CanvasGroupTint);
REGISTER(ShineBorderImage);
REGISTER(AdvancedImage);
REGISTER(AdvancedRawImage);

// ---- tint

void CanvasGroupTint::Declare(Declaration& d) {
  Component::Declare(d);
  d.Field("color", m_Color);
}

void CanvasGroupTint::UpdateRendererList() {
  // Inactive graphics are included, so that they have the tint when they appear. Graphics added
  // later are missed until this runs again, and the null check in UpdateTint skips entries that
  // have become null.
  mRenderers = object->All<Graphic>(Scope::Descendants, Inactive::Include);
  mDirty = true;
}
void CanvasGroupTint::UpdateTint() {
  if (!mDirty) return;
  mDirty = false;
  for (auto& graphic : mRenderers)
    if (graphic) graphic->SetMultiplier(m_Color);
}

Ref<Tween> CanvasGroupTintExtensions::DOColor(Ref<CanvasGroupTint> tint, Color endValue, float duration) {
  return Tween::Value<Color>(
      tint, [tint] { return tint->GetColor(); }, [tint](Color color) { tint->SetColor(color); }, endValue, duration);
}
Ref<Tween> CanvasGroupTintExtensions::DOFade(Ref<CanvasGroupTint> tint, float endValue, float duration) {
  auto set = [tint](float alpha) {
    // Reads the colour anew at each step, so a change of red, green or blue during the fade is
    // kept.
    const Color color = tint->GetColor();
    tint->SetColor({color.r, color.g, color.b, alpha});
  };
  return Tween::Value<float>(
      tint, [tint] { return tint->GetColor().a; }, set, endValue, duration);
}

// ---- pictures with special shaders

void ShineBorderImage::Declare(Declaration& d) {
  Image::Declare(d);
  FIELD(m_ShineRotationSpeed);
}
// Wraps around each hour, as the shader's number would lose precision.
void ShineBorderImage::EachFrame() { GetMaterial()->SetFloat("_Seconds", float(std::fmod(Clock::realTime, 3600.))); }

template <class Picture> void Advanced<Picture>::Declare(Declaration& d) {
  Picture::Declare(d);
  FIELD(burnEnabled);
  FIELD(burnColor);
  FIELD(burnStrength);
  FIELD(hsvEnabled);
  FIELD(hsv);
}
template <class Picture> void Advanced<Picture>::SetShaderFeature(Material& material, std::string_view keyword, bool enabled) {
  if (enabled) material.EnableKeyword(keyword);
  else material.DisableKeyword(keyword);
}
template <class Picture> void Advanced<Picture>::Apply() {
  // The explicit this is required, because the base class depends on the template parameter and
  // its members aren't found otherwise.
  Material& material = *this->GetMaterial();
  SetShaderFeature(material, "BURN", burnEnabled);
  SetShaderFeature(material, "HSV", hsvEnabled);
  // The values are written even if their effect is off, so after each call the material matches
  // the fields.
  material.SetColor("_BurnColor", burnColor);
  material.SetFloat("_BurnStrength", burnStrength);
  material.SetVector("_HSV", Vector4(hsv, 0));
  this->MarkForRedraw();
}
// The bodies of the template are in this file, so each picture type that is used elsewhere needs
// its own instantiation here.
template class Advanced<Image>;
template class Advanced<RawImage>;

}  // namespace UI

REGISTER(Sheen);
REGISTER(RawImageAnimateUV);
REGISTER(RawImageSpriteSheetLooper);

// ---- sheen

void Sheen::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(sheenImage);
  FIELD(overridePeriod);
  FIELD(overrideSpeed);
  FIELD(overrideDistance);
  FIELD(animateAtCreation);
  FIELD(immediatelyStartAnimating);
  FIELD(direction);
  FIELD(anim);
}

void Sheen::AtCreation() {
  // A period of 0 means the delay of the animation. If that is 0 too, or the period is negative,
  // EachFrame never repeats the sheen.
  if (overridePeriod == 0) overridePeriod = anim.delay;
  // Must be read before ResetPosition, which may move the image.
  startingAnchorPosition = sheenImage->rect.AnchoredPosition();
  ResetPosition();
  if (immediatelyStartAnimating) Animate(true);
  SetEnabled(animateAtCreation);
}
void Sheen::ResetPosition() {
  // Without an own distance, the sheen starts a quarter of its width behind the origin: a width of
  // 200 and direction (1, 0) give x = -50.
  sheenImage->rect.SetAnchoredPosition(
      IsDistanceOverriden() ? startingAnchorPosition : direction * sheenImage->rect.Width() * -.25f);
}
void Sheen::Animate(bool active) {
  if (!sheenImage) return;
  // Stops the previous run, else two tweens would move the same image.
  Tween::KillAll(&sheenImage->rect);
  if (!active) return;
  ResetPosition();
  const Vector2 offset = direction * (IsDistanceOverriden() ? overrideDistance : ComputeDistance());
  Tween::AnchorMove(
      &sheenImage->rect, sheenImage->rect.AnchoredPosition() + offset, overrideSpeed > 0 ? overrideSpeed : anim.duration)
      ->SetSpeedBased()
      ->SetEase(anim.curve)
      ->SetUnscaled();
}
void Sheen::EachFrame() {
  // True in the first frame after each multiple of the period: with a period of 3 s and frames of
  // 0.016 s, it starts at 9.010 but not at 9.026. Sheens with equal periods run in step, as they
  // share the clock.
  if (overridePeriod > 0 && std::fmod(Clock::realTime, overridePeriod) < Clock::delta) Animate(true);
}

// ---- animated textures

void RawImageAnimateUV::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Speed);
}
void RawImageAnimateUV::AtCreation() {
  mImage = object->Get<RawImage>();
  // EachFrame uses mImage without a check, so the component must not run without one.
  if (!mImage) SetEnabled(false);
}
void RawImageAnimateUV::EachFrame() { mImage->SetPart(mImage->Part() + Vector4(m_Speed * Clock::realDelta, 0, 0)); }

void RawImageSpriteSheetLooper::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(rawImage);
  FIELD(rowCount);
  FIELD(columnCount);
  FIELD(startFrameOffset);
}
void RawImageSpriteSheetLooper::SetFrame(int frameIndex) {
  frame = frameIndex % (rowCount * columnCount);
  // Going by the arithmetic, rowCount is the number of frames side by side and columnCount the
  // number stacked. Frame 0 is at the top left, while y counts from the bottom: with 4 and 2,
  // frame 5 gives x = 0.25 and y = 0.
  const Vector2 size = 1.f / Vector2(rowCount, columnCount);
  rawImage->SetPart({float(frame % rowCount) * size.x, 1 - float(frame / rowCount + 1) * size.y, size.x, size.y});
}
void RawImageSpriteSheetLooper::PlayAnimationOnceFromStart(float fps) {
  // Nothing plays if there is no Timers instance.
  if (Ref<Timers> timers = Timers::Instance()) timers->StartRoutine(Play(fps));
}
Routine RawImageSpriteSheetLooper::Play(float fps) {
  SetToFirstFrame();
  // The routine runs in Timers, so the component may be destroyed during a wait; hence the check
  // before each step and before the final event. 8 frames at 16 fps take 0.5 s.
  for (int i = 0; i < rowCount * columnCount && !IsDestroyed(); ++i) {
    StepUvRect();
    co_await Seconds(1 / fps);
  }
  if (!IsDestroyed()) OnEndOfSpriteSheetReached();
}
