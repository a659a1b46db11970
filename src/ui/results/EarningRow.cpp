/*
 * Fills the rows of the earnings list and slides them into view. The Init functions write the
 * texts and icons, and the derived rows share the cash display and the animation of the base
 * class. Animate keeps its tweens in slideTweens until it is called again or the row is destroyed.
 * OnAnimationStarted activates the row when its slide begins, and EndAnimation does so when the
 * animation is skipped.
 */
#include "ui/results/EarningRow.h"
#include <cctype>
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/ui/Copy/Game.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/assets/ResourceDirectory.h"
#include "toolkit/framework/AnimationDefinition.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(EarningRow);
REGISTER(EarningRowDistance);
REGISTER(EarningRowTakedown);
REGISTER(EarningRowTakedownTargetType);

// The heading of a target type uses neither value nor cash, and takedown rows show points in place
// of the value, so these parts are optional. A row on which the base Init is called needs both
// value and cashBonus.
void EarningRow::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(label);
  OPTIONAL(value);
  OPTIONAL(cashBonus);
  OPTIONAL(iconCash);
  FIELD(row);
  OPTIONAL(lensFlare);
  FIELD(canvasGroup);
}

void EarningRow::Init(const std::string& bonusLabel, const std::string& bonusValue, int cash) {
  label->SetText(bonusLabel);
  value->SetText(GetTranslationForValue(bonusValue));
  SetCashTotal(cash);
}

void EarningRow::ShowLimit(const std::string& limit) {
  // The label's text has already been translated by Init, so only the limit still needs it. The
  // result replaces the same text, so a second call would append a second limit.
  value->SetText(UICopy::GameEnd_LimitedStat()->Vars(value->Text(), GetTranslationForValue(limit)));
}

void EarningRow::SetCashTotal(int cash) { cashBonus->SetText(StringHelpers::FormatValueCommas(cash)); }

// DStatsTracking::GetStatCopy writes the unit right behind or before the number: "2.0s", "30m", "x4". Distances such as "1.2 km"
// are translated already.
std::string EarningRow::GetTranslationForValue(const std::string& text) {
  auto& units = Data_Gameplay::StatsTracking();
  if (text.starts_with('x')) return units.StatsTracking_x()->copy() + text.substr(1);
  // The last character counts as a unit only right behind a digit. In "2.0s" that is the "0", but
  // "1.2 km" has a "k" there and comes back unchanged. The size check keeps size() - 2 from
  // wrapping around for texts of zero or one character. The cast is needed because std::isdigit is
  // undefined for negative values, which a char of UTF-8 text can have.
  const bool mayEndWithUnit = text.size() > 1 && std::isdigit(static_cast<unsigned char>(text[text.size() - 2]));
  if (!mayEndWithUnit) return text;
  const std::string number = text.substr(0, text.size() - 1);
  switch (text.back()) {
    case 's': return number + units.StatsTracking_s()->copy();
    case 'm': return number + units.StatsTracking_m()->copy();
    // Plain numbers end here too: "30" passes the digit test, but its last character is no unit,
    // so the whole text is returned and not the shortened number.
    default: return text;
  }
}

void EarningRow::ShowCash(int cash, bool canEarnCash) {
  // The icon goes away together with the amount, since the label then holds a message and cash is
  // ignored.
  iconCash->object->SetActive(canEarnCash);
  if (canEarnCash) SetCashTotal(cash);
  else cashBonus->SetText(UICopy::GameEnd_Cap_Reached()->copy());
}

// ---- slide-in animation

void EarningRow::KillTweens() {
  // The member is emptied before the first Kill, so code that runs during the loop can't change
  // the list being walked.
  for (auto& tween : std::exchange(slideTweens, {})) Kill(tween);
}

void EarningRow::Animate(float extraDelay, Callback<> startCallback) {
  constexpr float defaultWidth = 900;  // units, before the layout is known
  KillTweens();
  onStart = std::move(startCallback);
  // The curves have the same order as in assets/animations.json.
  const auto& curves = AnimationDefinitionMulticurves::Get("earningRow").animations;
  const KovraCurve& slide = curves.at(0);
  const KovraCurve& fade = curves.at(1);
  const KovraCurve& flare = curves.at(2);
  // A rect without a layout has no width yet. The row then starts 900 units to the side, and the
  // flare at -1800.
  const float width = rect.Width() > 0 ? rect.Width() : defaultWidth;
  // Adds a tween that runs backwards: from the value that it was created with to the present one.
  const auto addTweenFrom = [&](Ref<Tween> tween, const KovraCurve& timing) {
    // The same extraDelay is added to each curve's own delay, so the three tweens keep their
    // timing relative to each other. A curve with a delay of .1 and an extraDelay of .5 starts
    // after .6 s.
    tween->From()->SetEase(timing.curve)->SetDelay(timing.delay + extraDelay)->SetUnscaled();
    return slideTweens.emplace_back(tween);
  };

  // Only the slide reports its start, so the sound and the callback come once per row and not once
  // per tween.
  addTweenFrom(Tween::AnchorMoveX(row, width, slide.duration), slide)->OnStart(To<&EarningRow::OnAnimationStarted>(this));
  addTweenFrom(Tween::Fade(canvasGroup, 0, fade.duration), fade);
  if (!lensFlare) return;
  lensFlare->object->SetActive(true);
  // The flare comes from the opposite side, two widths away, and hides itself on arrival.
  addTweenFrom(Tween::AnchorMoveX(&lensFlare->rect, -2 * width, flare.duration), flare)->OnComplete(To(this, [this] {
    lensFlare->object->SetActive(false);
  }));
}

void EarningRow::OnAnimationStarted() {
  Data_Audio::sounds().UIGameCompleteBonusPointsReveal()->Play();
  object->SetActive(true);  // rows are hidden until their turn
  // The callback comes last, so it finds the row already active.
  onStart();
}

void EarningRow::EndAnimation() {
  // The skip can come before the slide has begun, when OnAnimationStarted hasn't activated the row
  // yet.
  object->SetActive(true);
  for (auto& tween : slideTweens)
    if (tween) tween->Complete();
}

// ---- endless races

void EarningRowDistance::Init(const std::string& heading, const std::string& number, int cash, bool canEarnCash) {
  label->SetText(heading);
  // The number is shown as passed, without the translation of units that the base class applies.
  value->SetText(number);
  ShowCash(cash, canEarnCash);
}

void EarningRowTakedown::Declare(Declaration& d) {
  EarningRow::Declare(d);
  FIELD(takedownStylePointsLabel);
  FIELD(takedownTypeIcon);
}

void EarningRowTakedown::ShowStyle(const std::string& name) {
  takedownTypeIcon->SetTexture(Assets::LoadTexture(ResourceDirectory::uiTakedownTypeIcons, name));
}

void EarningRowTakedown::AtDestruction() {
  Assets::UnloadResourcesTexture(takedownTypeIcon);
  // The base class kills the tweens, so an override has to call it.
  EarningRow::AtDestruction();
}

void EarningRowTakedown::InitTakedown(Row<DTakedown> style, const TakedownScores::ScoreData& scores, bool canEarnCash) {
  // The number has the same colour as links.
  const std::string count = " <color=#2bacff>X" + std::to_string(scores.Count) + "</color>";
  label->SetText(style->copy() + count);
  takedownStylePointsLabel->SetText(StringHelpers::FormatValueCommas(scores.Points));
  // The id of the style doubles as the name of its texture.
  ShowStyle(style->id);
  ShowCash(scores.Cash, canEarnCash);
}

void EarningRowTakedown::InitTakedownCombo(int stylePoints, int cash) {
  label->SetText(UICopy::Game_Screen_Combo()->copy());
  takedownStylePointsLabel->SetText(StringHelpers::FormatValueCommas(stylePoints));
  ShowStyle("combo");
  // canEarnCash keeps its default of true, so a combo shows its amount and not the message about
  // the cap.
  ShowCash(cash);
}

void EarningRowTakedownTargetType::Declare(Declaration& d) {
  EarningRow::Declare(d);
  FIELD(targetTypeIcon);
}

void EarningRowTakedownTargetType::Init(TakedownTargetType type) {
  struct Look {
    const char* icon;
    uint32_t flareColor;
  };
  Look look{.icon = "Brakmor", .flareColor = 0xFB6E07};  // the gang to which ordinary targets belong
  // Types other than Boss and Special keep the look set above.
  if (type == TakedownTargetType::Boss) look = {.icon = "Boss", .flareColor = 0xB950FF};
  if (type == TakedownTargetType::Special) look = {.icon = "Shield", .flareColor = 0x46A3F4};
  targetTypeIcon->SetTexture(Assets::LoadTexture(ResourceDirectory::uiTakedownTargetIcons, look.icon));
  // Unlike Animate, this row can't do without a lens flare.
  lensFlare->SetColor(Color::Hex(look.flareColor).TimesAlpha(.4f));
}

void EarningRowTakedownTargetType::AtDestruction() {
  Assets::UnloadResourcesTexture(targetTypeIcon);
  EarningRow::AtDestruction();
}
