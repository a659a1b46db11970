// The part of KovraButton that lights up its pictures: it lays copies over them, which add light.
#include "core/extensions/SceneExtensions.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;

void KovraButton::ShowGlows(bool isVisible) {
  for (auto& glow : glowGraphics)
    if (glow) glow->SetEnabled(isVisible);
}

// Moves the glow with the picture that it belongs to, but only if necessary, since each move triggers a layout of the canvas.
void KovraButton::FollowTarget() {
  const Ref<Graphic> target = TargetGraphic();
  if (!glowRT || !target) return;
  const Vector3 position = target->rect.Position();
  if (Distance(glowRT->Position(), position) > .01f) glowRT->SetPosition(position);
}

void KovraButton::AnimateGlow(Glow to) {
  constexpr float otherPressedScale = .9f;  // scale of the other parts that shrink with the glow
  const bool isOn = to == Glow::On;
  const AnimationDefinition& timing = isOn ? Assets::buttonDownAnimation() : Assets::buttonUpAnimation();
  const auto applyTiming = [&](Ref<Tween> tween) {
    tween->SetUnscaled();
    if (!isOn) tween->SetEase(timing.curve);  // a press always has the default curve
    return tween;
  };
  const auto scaleWithGlow = [&](Ref<RectTransform> rect, float scaleWhenPressed) {
    applyTiming(Tween::Scale(rect, isOn ? scaleWhenPressed : 1, timing.duration));
  };

  if (glowOnPress && glowMat) {
    Tween::KillAll(glowMat.get());
    const Ref<Tween> glowTween = applyTiming(Tween::Float(glowMat.get(), "_Glow", isOn ? glowValue : 0, timing.duration));
    if (!isOn) glowTween->OnComplete(To<&KovraButton::HideGlows>(this));

    // If the picture is on the button's own object, its glow is a sibling of the button. The button's shrinking doesn't reach it,
    // so it is scaled here.
    const Ref<Graphic> target = TargetGraphic();
    const bool isGlowSibling = target && target->object == object;
    if (glowRT && isGlowSibling) {
      Tween::KillAll(glowRT);
      scaleWithGlow(glowRT, pressedScale);
    }
  }

  // The other parts only shrink if the button glows, but return to their size in any case.
  if (isOn && !glowOnPress) return;
  for (auto& otherRect : {scaleOnGlowRT, scaleOnGlowRT2})
    if (otherRect) scaleWithGlow(otherRect, otherPressedScale);
}

// ---- copies of the pictures

void KovraButton::SetupGlowsIfRequired() {
  if (glowMat) return;
  const Ref<Graphic> target = TargetGraphic();
  if (!target) return LogInfo("KovraButton::SetupGlowsIfRequired:No target graphic for Kv Button '" + object->name);
  glowMat = Assets::glowMaterial()->Copy();
  glowMat->SetFloat("_Glow", 0);

  glowGraphicMain = InternalAddGlowGraphic(target, glowContainer);
  if (glowGraphicMain) {
    glowRT = &glowGraphicMain->rect;
    glowRT->SetPivot(target->rect.Pivot());
    glowRT->SetLocalRotation(target->rect.LocalRotation());
  }

  if (otherGlowObject) InternalAddGlowGraphic(otherGlowObject, nullptr);
  for (auto& other : otherGlowObjects)
    if (other && other->object->IsSwitchedOn()) InternalAddGlowGraphic(other, nullptr);
}

Ref<Graphic> KovraButton::AddGlowGraphic(Ref<Graphic> graphic) {
  if (!graphic) return nullptr;
  SetupGlowsIfRequired();
  return InternalAddGlowGraphic(graphic, nullptr);
}

int KovraButton::AddGlowGraphicsFromChildren(Ref<SceneObject> parent, std::vector<Ref<Graphic>>* outputList) {
  const auto found = parent->All<Graphic>(Scope::Descendants);
  if (!found.empty()) SetupGlowsIfRequired();
  for (auto& graphic : found) {
    Ref<Graphic> copy = InternalAddGlowGraphic(graphic, nullptr);
    if (outputList) outputList->push_back(copy);
  }
  return int(found.size());
}

// Copies the look of a picture to the container. Returns null if the graphic isn't a picture.
static Ref<Graphic> CloneGraphic(Graphic& graphic, SceneObject& container) {
  auto* image = dynamic_cast<Image*>(&graphic);
  auto* raw = dynamic_cast<RawImage*>(&graphic);
  if (!image && !raw) return nullptr;
  SceneObjectExtensions::GetOrAddComponent<LayoutElement>(&container)->SetIgnore(true);  // takes no space in a layout
  if (image) {
    Ref<Image> copy = SceneObjectExtensions::GetOrAddComponent<Image>(&container);
    copy->CopyLook(*image);
    return copy;
  }
  Ref<RawImage> copy = SceneObjectExtensions::GetOrAddComponent<RawImage>(&container);
  copy->SetTexture(raw->GetTexture());
  return copy;
}

// Creates an object at the same place as the graphic, to hold its copy: as its sibling, or as its child if it has no parent.
static Ref<RectTransform> CreateContainer(Graphic& graphic, const std::string& name) {
  const Ref<SceneObject> parent = graphic.object->Parent();
  const Ref<SceneObject> container = SceneObject::Create(name, parent ? parent : Ref<SceneObject>(graphic.object));
  RectOf(*container).SetPlace(graphic.rect.Place());
  return &RectOf(*container);
}

// Adds a copy of the picture, which lights up with the button. container: the object of the template that holds the copy. Null:
// creates an object.
Ref<Graphic> KovraButton::InternalAddGlowGraphic(Ref<Graphic> graphic, Ref<RectTransform> container) {
  if (!graphic) return nullptr;
  if (!container) container = CreateContainer(*graphic, graphic->object->name + glowSuffix);
  Ref<Graphic> copy = CloneGraphic(*graphic, *container->object);
  if (!copy) return nullptr;
  copy->SetColor({1, 1, 1, 1});
  copy->SetMaterial(glowMat.get());
  copy->SetTouchTarget(false);
  glowGraphics.push_back(copy);
  return copy;
}

void KovraButton::UpdateOtherObkectGlow() {
  if (!otherGlowObject) return;
  if (Ref<SceneObject> parent = otherGlowObject->object->Parent())
    while (Ref<SceneObject> old = parent->Child(otherGlowObject->object->name + glowSuffix)) old->Destroy();
  AddGlowGraphic(otherGlowObject);
}

void KovraButton::UpdateGlowSize() {
  if (Ref<Graphic> target = TargetGraphic(); target && glowRT) glowRT->SetSize(target->rect.Size());
}

// Destroys the glows when the layout changes, since the graphics have moved. The next press creates new ones. The container from
// the template stays, and is used again.
void KovraButton::TriggerResponse(bool) {
  for (auto& glow : std::exchange(glowGraphics, {})) {
    if (!glow) continue;
    const bool isInContainer = glowContainer && glow->object == glowContainer->object;
    if (isInContainer) glow->SetEnabled(false);
    else glow->object->Destroy();
  }
  glowMat = nullptr;
}
