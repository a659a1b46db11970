#include "ui/hud/HUDStatistic.h"
#include "engine/core/Register.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

namespace UI {

REGISTER(HUDStatistic);

Static<bool> HUDStatistic::LeftAnchored;

float HUDStatistic::TextOffset() {
  constexpr float distance = 30;  // units
  return LeftAnchored ? -distance : distance;
}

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
  // Of the units that the HUD shows, only seconds are translated.
  unit = row->unit == "s" ? Data_Gameplay::StatsTracking().StatsTracking_s()->copy() : row->unit;
  prefix = row->prefix;
  decimals = row->decimalPlaces;
  name->SetText(row->copy());
}

// The template is made for the right edge of the screen. Mirrors text and flare for the left one.
void HUDStatistic::AnchorLeft() {
  const Vector2 left{0, .5f};
  Placement placement = textLayout->rect.Place();
  placement.pivot = left;
  placement.anchorMin = left;
  placement.anchorMax = left;
  placement.position = Vector2(0);
  textLayout->rect.SetPlace(placement);
  textLayout->SetAlign({left.x, left.y});
  lensFlare->SetLocalEulerAngles({0, 180, 0});
  lensFlare->SetLocalPosition(lensflareLeftPosition->LocalPosition());
}

void HUDStatistic::SetValue(float to) {
  shownValue = to;
  value->SetText(prefix + StringHelpers::FormatValueCommas(to, decimals) + unit);
}

static Ref<Tween> ApplyTiming(Ref<Tween> tween, const AnimationDefinition& timing) {
  return tween->SetDelay(timing.delay)->SetEase(timing.curve)->SetUnscaled();
}

// Moves the label up or down. If it is still moving, adds the distance to its target, since labels may change in quick succession.
void HUDStatistic::MoveRelativeVertical(float distance, float delay) {
  const float startY = moveTween ? targetY : rect.AnchoredPosition().y;
  targetY = startY + distance;
  Kill(moveTween);
  const Ref<Tween> move = Tween::AnchorMoveY(&rect, targetY, animationVerticalMovement.duration);
  moveTween = ApplyTiming(move, animationVerticalMovement)->SetDelay(delay);
}

void HUDStatistic::AnimateIn(Callback<> callback) {
  state = State::AnimatingIn;
  Kill(moveTween);
  rect.SetLocalScale(1);
  RectTransform& text = textLayout->rect;
  text.SetAnchoredPosition({0, 0});
  AnimateFlare();

  // The text unfolds with its background, since the label below is still moving away.
  for (RectTransform* element : {bg.Get(), &text}) {
    element->SetLocalScale({1, 0, 1});
    ApplyTiming(Tween::Scale(element, 1, animationScaledUp.duration), animationScaledUp)->OnComplete(To(this, [this] {
      state = State::Visible;  // both elements have unfolded, since they start together
    }));
  }

  const float restX = text.LocalPosition().x;
  text.SetLocalPosition(Vector3(restX + TextOffset(), text.LocalPosition().y, 0));
  ApplyTiming(Tween::LocalMoveX(&text, restX, animationTextComesIn.duration), animationTextComesIn)
      ->OnComplete(std::move(callback));
}

// The flare crosses the label, from beyond its inner end to the edge of the screen.
void HUDStatistic::AnimateFlare() {
  const float startOffset = LeftAnchored ? 1.5f : -1.25f;  // from the flare's rest position, in widths of the label to the right
  Vector3 start = lensFlare->LocalPosition();
  start.x = flareRestX + rect.Width() * startOffset;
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
  ApplyTiming(
      Tween::LocalMoveX(&textLayout->rect, TextOffset(), animationTextGoesOut.duration)->SetRelative(), animationTextGoesOut)
      ->OnComplete(std::move(callback));
}

void HUDStatistic::Reset() {
  for (RectTransform* part : {&rect, &textLayout->rect, bg.Get(), lensFlare.Get()}) Tween::KillAll(part);
  state = State::Hidden;
  object->SetActive(false);
}

}  // namespace UI
