#include "ui/hud/HUDStatistic.h"
#include "engine/core/Register.h"
#include "engine/window/Screen.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

namespace UI {

REGISTER(HUDStatistic);

Static<bool> HUDStatistic::LeftAnchored;

static constexpr float TextSlide = 30;  // units

void HUDStatistic::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(name);
  FIELD(value);
  FIELD(lensFlare);
  FIELD(bg);
  FIELD(lensflareLeftPosition);
  FIELD(textLayout);
  FIELD(animationVerticalMovement);
  FIELD(animationLensFlare);
  FIELD(animationScaledUp);
  FIELD(animationScaledDown);
  FIELD(animationTextComesIn);
  FIELD(animationTextGoesOut);
}

void HUDStatistic::Init(Row<DStatsTracking> row) {
  if (LeftAnchored) AnchorLeft();
  flareRestX = lensFlare->LocalPosition().x;
  lensFlare->object->SetActive(false);
  unit = row->unit == "s" ? Data_Gameplay::StatsTracking().StatsTracking_s()->copy() : row->unit;
  prefix = row->prefix;
  decimals = row->decimalPlaces;
  name->SetText(row->copy());
}

void HUDStatistic::AnchorLeft() {
  const Vector2 left{0, .5f};
  Placement placement = textLayout->rect.Place();
  placement.pivot = left;
  placement.anchorMin = left;
  placement.anchorMax = left;
  placement.position = Vector2(0);
  textLayout->rect.SetPlace(placement);
  textLayout->SetAlign({0, .5f});
  lensFlare->SetLocalEulerAngles({0, 180, 0});
  lensFlare->SetLocalPosition(lensflareLeftPosition->LocalPosition());
}

void HUDStatistic::SetValue(float to) {
  CurrentValue = to;
  value->SetText(prefix + StringHelpers::FormatValueCommas(to, decimals) + unit);
}

static Ref<Tween> ApplyTiming(Ref<Tween> tween, const AnimationDefinition& timing) {
  return tween->SetDelay(timing.delay)->SetEase(timing.curve)->SetUnscaled();
}

// Labels may come and go in quick succession: a new move continues from the target of the running one.
void HUDStatistic::MoveRelativeVertical(float distance, Callback<> callback, float delay) {
  const Ref<UIScreenManager> screens = UIScreenManager::InstanceOrDefault();
  constexpr float defaultScreenHeight = 1920;  // units, without a canvas
  const bool hasCanvas = screens && screens->Canvas();
  const float pixelsPerUnit = hasCanvas ? screens->Canvas()->ScaleFactor() : float(Screen::Height()) / defaultScreenHeight;
  const float pixels = distance * pixelsPerUnit;
  targetY = (moveTween ? targetY : rect.Position().y) + pixels;
  Kill(moveTween);
  moveTween = ApplyTiming(Tween::MoveY(&rect, targetY, animationVerticalMovement.duration), animationVerticalMovement)
                  ->SetDelay(delay)
                  ->OnComplete(std::move(callback));
}

void HUDStatistic::AnimateIn(Callback<> callback) {
  state = State::AnimatingIn;
  Kill(moveTween);
  rect.SetLocalScale(1);
  RectTransform& text = textLayout->rect;
  text.SetAnchoredPosition({0, 0});
  AnimateFlare();

  const Callback<> setVisible(this, [this] { state = State::Visible; });
  for (RectTransform* element : {&*bg, &text}) {  // the text, too, since the label above is still moving down
    element->SetLocalScale({1, 0, 1});
    ApplyTiming(Tween::Scale(element, 1, animationScaledUp.duration), animationScaledUp)->OnComplete(setVisible);
  }

  const float restX = text.LocalPosition().x;
  const float startX = restX + (LeftAnchored ? -TextSlide : TextSlide);
  text.SetLocalPosition(Vector3(startX, text.LocalPosition().y, 0));
  ApplyTiming(Tween::LocalMoveX(&text, restX, animationTextComesIn.duration), animationTextComesIn)
      ->OnComplete(std::move(callback));
}

// The flare crosses the label, from beyond its inner end to the edge of the screen.
void HUDStatistic::AnimateFlare() {
  Vector3 start = lensFlare->LocalPosition();
  start.x = flareRestX + rect.Width() * (LeftAnchored ? 1.5f : -1.25f);
  lensFlare->SetLocalPosition(start);
  lensFlare->object->SetActive(true);
  ApplyTiming(Tween::LocalMoveX(lensFlare, flareRestX, animationLensFlare.duration), animationLensFlare)
      ->OnComplete(To(this, [this] { lensFlare->object->SetActive(false); }));
}

void HUDStatistic::AnimateOut(Callback<> callback) {
  state = State::AnimatingOut;
  const Callback<> hide(this, [this] {
    state = State::Hidden;
    object->SetActive(false);
  });
  ApplyTiming(Tween::Scale(&rect, Vector3(1, 0, 1), animationScaledDown.duration), animationScaledDown)->OnComplete(hide);
  const float slide = LeftAnchored ? -TextSlide : TextSlide;
  ApplyTiming(Tween::LocalMoveX(&textLayout->rect, slide, animationTextGoesOut.duration)->SetRelative(), animationTextGoesOut)
      ->OnComplete(std::move(callback));
}

void HUDStatistic::Reset() {
  TimeAppeared = ValueOffset = 0;
  state = State::Hidden;
  object->SetActive(false);
}

}  // namespace UI
