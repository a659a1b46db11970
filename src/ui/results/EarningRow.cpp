#include "ui/results/EarningRow.h"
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

void EarningRow::Init(const std::string& bonusLabel, const std::string& bonusValue, float cash) {
  label->SetText(bonusLabel);
  value->SetText(GetTranslationForValue(bonusValue));
  SetCashTotal(int(cash));
}
void EarningRow::ShowLimit(const std::string& limit) {
  value->SetText(UICopy::GameEnd_LimitedStat()->Vars(value->Text(), GetTranslationForValue(limit)));
}
void EarningRow::SetCashTotal(int cash) { cashBonus->SetText(StringHelpers::FormatValueCommas(cash)); }

std::string EarningRow::GetTranslationForValue(const std::string& text) {
  auto& units = Data_Gameplay::StatsTracking();
  if (text.ends_with('s')) return text.substr(0, text.size() - 1) + units.StatsTracking_s()->copy();
  if (text.ends_with('m')) return text.substr(0, text.size() - 1) + units.StatsTracking_m()->copy();
  return text.starts_with('x') ? units.StatsTracking_x()->copy() + text.substr(1) : text;
}

void EarningRow::ShowCash(int cash, bool canEarnCash) {
  iconCash->object->SetActive(canEarnCash);
  if (canEarnCash) SetCashTotal(cash);
  else cashBonus->SetText(UICopy::GameEnd_Cap_Reached()->copy());
}

// ---- slide-in animation

void EarningRow::Stop() {
  for (auto& tween : std::exchange(slideTweens, {})) Kill(tween);
}

void EarningRow::Animate(float extraDelay, Callback<> startCallback, Callback<> endCallback) {
  constexpr float defaultWidth = 900;  // units, before the layout is known
  Stop();
  onStart = std::move(startCallback);
  const auto& curves = AnimationDefinitionMulticurves::Get("earningRow").animations;
  const KovraCurve& slide = curves.at(0);
  const KovraCurve& fade = curves.at(1);
  const KovraCurve& flare = curves.at(2);
  const float width = rect.Width() > 0 ? rect.Width() : defaultWidth;
  const auto start = [&](Ref<Tween> tween, const KovraCurve& timing) {
    tween->From()->SetEase(timing.curve)->SetDelay(timing.delay + extraDelay)->SetUnscaled();
    return slideTweens.emplace_back(tween);
  };

  start(Tween::AnchorMoveX(row, width, slide.duration), slide)
      ->OnStart(To<&EarningRow::OnAnimationStarted>(this))
      ->OnComplete(std::move(endCallback));
  start(Tween::Fade(canvasGroup, 0, fade.duration), fade);
  if (!lensFlare) return;
  lensFlare->object->SetActive(true);
  start(Tween::AnchorMoveX(&lensFlare->rect, -2 * width, flare.duration), flare)->OnComplete(To(this, [this] {
    lensFlare->object->SetActive(false);
  }));
}

void EarningRow::OnAnimationStarted() {
  Data_Audio::sounds().UIGameCompleteBonusPointsReveal()->Play();
  object->SetActive(true);
  onStart();
}

void EarningRow::EndAnimation() {
  object->SetActive(true);
  for (auto& tween : slideTweens)
    if (tween) tween->Complete();
}

// ---- endless races

void EarningRowDistance::Init(const std::string& checkpoint, const std::string& number, float cash, bool canEarnCash) {
  label->SetText(checkpoint);
  value->SetText(number);
  ShowCash(int(cash), canEarnCash);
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
  EarningRow::AtDestruction();
}
void EarningRowTakedown::InitTakedown(Row<DTakedown> style, const TakedownScores::ScoreData& scores, bool canEarnCash) {
  label->SetText(style->copy() + " <color=#2bacff>X" + std::to_string(scores.Count) + "</color>");
  takedownStylePointsLabel->SetText(StringHelpers::FormatValueCommas(scores.Points));
  ShowStyle(style->id);
  ShowCash(scores.Cash, canEarnCash);
}
void EarningRowTakedown::InitTakedownCombo(int stylePoints, int cash) {
  label->SetText(UICopy::Game_Screen_Combo()->copy());
  takedownStylePointsLabel->SetText(StringHelpers::FormatValueCommas(stylePoints));
  ShowStyle("combo");
  ShowCash(cash);
}

void EarningRowTakedownTargetType::Declare(Declaration& d) {
  EarningRow::Declare(d);
  FIELD(targetTypeIcon);
}
void EarningRowTakedownTargetType::Init(TakedownTargetType type) {
  struct Style {
    const char* icon;
    uint32_t flareColor;
  };
  Style style{"Brakmor", 0xFB6E07};
  if (type == TakedownTargetType::Boss) style = {"Boss", 0xB950FF};
  if (type == TakedownTargetType::Special) style = {"Shield", 0x46A3F4};
  targetTypeIcon->SetTexture(Assets::LoadTexture(ResourceDirectory::uiTakedownTargetIcons, style.icon));
  lensFlare->SetColor(Color::Hex(style.flareColor).Alpha(.4f));
}
void EarningRowTakedownTargetType::AtDestruction() {
  Assets::UnloadResourcesTexture(targetTypeIcon);
  EarningRow::AtDestruction();
}
