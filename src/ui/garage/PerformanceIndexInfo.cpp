#include "ui/garage/PerformanceIndexInfo.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/render/Material.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/profile/UserCarData.h"
#include "toolkit/widgets/CanvasGroupTint.h"

using namespace engine;

REGISTER(PerformanceIndexInfo);

static Ref<Material> GrayMaterial() {
  static const Owned<Material> gray = Material::Create("Interface/Grey");
  return gray.get();
}

static constexpr float secondsPerPoint = .02f;  // while the number counts up
static constexpr float pulseDuration = .15f;    // s

void PerformanceIndexInfo::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(tierBackground);
  FIELD(tierLabel);
  FIELD(valueText);
  FIELD(valueFlash);
  FIELD(showMaxPI);
  OPTIONAL(categoryContainer);
  OPTIONAL(heroContainer);
  OPTIONAL(txtCategory);
  OPTIONAL(carTypeIcon);
  OPTIONAL(flash);
  OPTIONAL(plusAmountText);
}

void PerformanceIndexInfo::AtCreation() {
  if (plusAmountText) {
    gainPosition = plusAmountText->rect.AnchoredPosition();
    plusAmountText->object->SetActive(false);
  }
}

void PerformanceIndexInfo::AtDisable() {
  const std::optional<int> finalPi = targetPi;
  KillAnimation();
  if (finalPi) ShowPI(*finalPi);  // the player sees the current value on return
}

void PerformanceIndexInfo::UpdateDisplay(const UserCarData& carData, const DisplayOptions& options) {
  UpdateDisplay(carData.DCar(), carData.GetUpgradeLevel(), options);
}

void PerformanceIndexInfo::UpdateDisplay(Row<DCar> car, int level, const DisplayOptions& options) {
  if (!car) return;
  const int previousPi = pi;
  KillAnimation();
  const Row<DUpgradeData> upgrades = DUpgradeData::GetUpgradeData(car);
  const int newPi = options.pi.value_or(upgrades->CalculatePI(level));
  maxPi = options.maxPi.value_or(upgrades->CalculatePI(upgrades->maxUpgradeLevel));
  SetOwnedState();
  tierLabel->SetText(DCar::GetTierName());  // "PI"
  if (options.animated && object->IsActive()) AnimatePI(previousPi, newPi);
  else ShowPI(newPi);

  const bool showsCategory = txtCategory && options.category;
  if (categoryContainer) categoryContainer->SetActive(showsCategory);
  if (showsCategory) ShowCategory(car);
  if (heroContainer) heroContainer->SetActive(car->IsHeroUnlocked());
}

void PerformanceIndexInfo::ShowCategory(Row<DCar> car) {
  txtCategory->SetText(DCar::GetCategoryFilterCopy(car->carType));
  if (!carTypeIcon) return;
  carTypeIcon->SetSprite(car->GetCarTypeIcon());
  carTypeIcon->SetColor(car->GetRarityColor());
}

void PerformanceIndexInfo::ShowPI(int value) {
  pi = value;
  const bool hasMaximum = showMaxPI && maxPi >= 1;
  const std::string maximum = hasMaximum ? "<size=70%><color=#97a3ac>/" + std::to_string(maxPi) + "</color></size>" : "";
  valueText->SetText(std::to_string(pi) + maximum);
}

void PerformanceIndexInfo::LockPI() {
  valueText->SetText("???");
  valueText->SetColor(Color::Hex(0x808080));
}

// ---- owned or not

void PerformanceIndexInfo::Tint(Color color) {
  SceneObjectExtensions::GetOrAddComponent<UI::CanvasGroupTint>(object)->SetColor(color);
}

void PerformanceIndexInfo::SetOwnedState() {
  tierBackground->SetMaterial(nullptr);
  Tint(Color());
}

void PerformanceIndexInfo::SetUnownedStatus() {
  tierBackground->SetMaterial(GrayMaterial());
  Tint({.5f, .5f, .5f, 1});
  if (heroContainer) heroContainer->SetActive(false);
}

// ---- counting

void PerformanceIndexInfo::AnimatePI(int from, int to) {
  KillAnimation();
  if (!object->IsActive()) return LogWarning("PerformanceIndexInfo can't be animated while it is inactive");
  targetPi = to;
  countRoutine = StartRoutine(Count(from, to));
}

Routine PerformanceIndexInfo::Count(int from, int to) {
  ShowGain(to - from);
  if (flash) {
    flash->object->SetActive(true);
    flash->SetAlpha(.4f);
    Tween::Fade(flash, 0, pulseDuration)->SetLoops(-1)->SetUnscaled();
  }
  rect.SetLocalScale(1.25f);
  Tween::Scale(&rect, 1, pulseDuration)->SetLoops(-1)->SetUnscaled();

  float time = 0;
  do {
    ShowPI(std::min(from + int(time / secondsPerPoint), to));
    co_await NextFrame();
    time += Clock::realDelta;
  } while (pi < to);

  ShowPI(to);
  targetPi.reset();
  Tween::KillAll(&rect);
  Tween::Scale(&rect, 1, pulseDuration)->SetUnscaled();
  if (flash) {
    Tween::KillAll(flash);
    Tween::Fade(flash, 0, pulseDuration)->SetUnscaled();
  }
}

// A text such as "+12" grows and rises into its place, and then fades.
void PerformanceIndexInfo::ShowGain(int gain) {
  if (!plusAmountText || gain <= 0) return;
  const Ref<RectTransform> gainRect = &plusAmountText->rect;
  plusAmountText->SetText("+" + std::to_string(gain));
  plusAmountText->object->SetActive(true);
  gainRect->SetLocalScale(0);
  gainRect->SetAnchoredPosition(gainPosition - Vector2(0, 80));
  plusAmountText->SetMultiplier({1, 1, 1, 0});
  Tween::Scale(gainRect, 1, .5f)->SetUnscaled();
  Tween::AnchorMove(gainRect, gainPosition, 2)->SetUnscaled();
  const Ref<TextLabel> text = plusAmountText;
  const auto setAlpha = [text](float to) { text->SetMultiplier({1, 1, 1, to}); };
  Tween::Value(text, 0, 1, .2f, setAlpha)->SetUnscaled();
  const Ref<Tween> fadeOut = Tween::Value(text, 1, 0, 1, setAlpha);
  fadeOut->SetDelay(1.2f)->SetUnscaled()->OnComplete(To(text.Get(), [text] { text->object->SetActive(false); }));
}

void PerformanceIndexInfo::KillAnimation() {
  targetPi.reset();
  if (countRoutine) countRoutine->Stop();
  Tween::KillAll(&rect);
  rect.SetLocalScale(1);
  if (flash) {
    Tween::KillAll(flash);
    flash->SetAlpha(0);
  }
  if (plusAmountText) {
    Tween::KillAll(plusAmountText);
    Tween::KillAll(&plusAmountText->rect);
    plusAmountText->object->SetActive(false);
  }
}

void PerformanceIndexInfo::FlashValue(float duration) {
  Tween::KillAll(valueFlash);
  valueFlash->object->SetActive(true);
  valueFlash->SetAlpha(.4f);
  Tween::Fade(valueFlash, 0, duration)->SetUnscaled();
}
