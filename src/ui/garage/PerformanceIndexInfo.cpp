/*
 * Shows a car's performance index and lets it count up. UpdateDisplay works out the index and its
 * maximum, then either shows them at once or starts the routine Count, which raises the number
 * frame by frame while tweens pulse the display and lift the text of the gain. During the count,
 * targetPi holds the final value, so that AtDisable can still show it. KillAnimation clears all
 * this and runs before each new count. Count and tweens both run on unscaled time, so they stay
 * together when the game's time is slowed.
 */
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
  if (!plusAmountText) return;
  // The template's position is where the rising text ends. It is read once here, before ShowGain
  // moves the text.
  gainPosition = plusAmountText->rect.AnchoredPosition();
  plusAmountText->object->SetActive(false);
}

void PerformanceIndexInfo::AtDisable() {
  // Copied first, because KillAnimation resets targetPi.
  const std::optional<int> finalPi = targetPi;
  KillAnimation();
  if (finalPi) ShowPI(*finalPi);  // the player sees the current value on return
}

// ---- contents

void PerformanceIndexInfo::UpdateDisplay(const UserCarData& carData, const DisplayOptions& options) {
  UpdateDisplay(carData.DCar(), carData.GetUpgradeLevel(), options);
}

void PerformanceIndexInfo::UpdateDisplay(Row<DCar> car, int level, const DisplayOptions& options) {
  // Without a car, the display stays as it is, including a count in progress.
  if (!car) return;
  const Row<DUpgradeData> upgrades = DUpgradeData::GetUpgradeData(car);
  const int newPi = options.pi ? *options.pi : upgrades->CalculatePI(level);
  // Set before the index is shown, since ShowPI appends this maximum.
  maxPi = options.maxPi ? *options.maxPi : upgrades->CalculatePI(upgrades->maxUpgradeLevel);
  SetOwnedState();
  tierLabel->SetText(DCar::GetTierName());  // "PI"
  if (options.animated && object->IsActive()) {
    // The count starts at the number now on display. If an earlier count is interrupted at 125,
    // the new one goes on from 125.
    AnimatePI(pi, newPi);
  } else {
    KillAnimation();
    ShowPI(newPi);
  }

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
  const std::string number = std::to_string(pi);
  // A maximum below 1 is left out, even if showMaxPI is set.
  const bool hasMaximum = showMaxPI && maxPi >= 1;
  if (hasMaximum) valueText->SetText(number + "<size=70%><color=#97a3ac>/" + std::to_string(maxPi) + "</color></size>");
  else valueText->SetText(number);
}

void PerformanceIndexInfo::Tint(Color color) {
  SceneObjectExtensions::GetOrAddComponent<UI::CanvasGroupTint>(object)->SetColor(color);
}

void PerformanceIndexInfo::SetOwnedState() {
  tierBackground->SetMaterial(nullptr);
  Tint(Color());
}

static Ref<Material> GrayMaterial() {
  // Created on first use, then shared by all displays.
  static const Owned<Material> gray = Material::Create("Interface/Grey");
  return gray.get();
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
  // Has to follow KillAnimation, which resets targetPi.
  targetPi = to;
  countRoutine = StartRoutine(Count(from, to));
}

Routine PerformanceIndexInfo::Count(int from, int to) {
  constexpr float secondsPerPoint = .02f;
  ShowGain(to - from);
  BeginPulse();
  float time = 0;
  do {
    // One point per .02 s: counting from 120 to 123, the display shows 122 after .05 s, and a long
    // frame can't take it past 123. If the new index is equal or lower, it appears at once and the
    // loop ends after one frame.
    ShowPI(std::min(from + int(time / secondsPerPoint), to));
    co_await NextFrame();
    time += Clock::realDelta;
  } while (pi < to);
  // From here on, AtDisable has no value left to catch up on.
  targetPi.reset();
  EndPulse();
}

static constexpr float pulseDuration = .15f;  // s
static constexpr float flashAlpha = .4f;      // opacity at which a flash begins

// Lets the whole display shrink and its background fade, again and again.
void PerformanceIndexInfo::BeginPulse() {
  constexpr float largestScale = 1.25f;
  constexpr int endless = -1;
  rect.SetLocalScale(largestScale);
  Tween::Scale(&rect, 1, pulseDuration)->SetLoops(endless)->SetUnscaled();
  if (!flash) return;
  flash->object->SetActive(true);
  flash->SetAlpha(flashAlpha);
  Tween::Fade(flash, 0, pulseDuration)->SetLoops(endless)->SetUnscaled();
}

void PerformanceIndexInfo::EndPulse() {
  // The endless tween has to go first, or it would keep changing the scale. The new one then eases
  // from wherever the pulse has stopped.
  Tween::KillAll(&rect);
  Tween::Scale(&rect, 1, pulseDuration)->SetUnscaled();
  if (!flash) return;
  Tween::KillAll(flash);
  Tween::Fade(flash, 0, pulseDuration)->SetUnscaled();
}

// A text such as "+12" grows and rises into its place, and fades out on the way.
void PerformanceIndexInfo::ShowGain(int gain) {
  if (!plusAmountText || gain <= 0) return;
  const Ref<TextLabel> text = plusAmountText;
  text->SetText("+" + std::to_string(gain));
  text->object->SetActive(true);

  constexpr float riseDistance = 80;  // units
  constexpr float riseDuration = 2;   // s
  constexpr float growthDuration = .5f;
  text->rect.SetAnchoredPosition(gainPosition - Vector2(0, riseDistance));
  Tween::AnchorMove(&text->rect, gainPosition, riseDuration)->SetUnscaled();
  text->rect.SetLocalScale(0);
  Tween::Scale(&text->rect, 1, growthDuration)->SetUnscaled();

  constexpr float fadeInDuration = .2f;  // s
  constexpr float fadeOutDuration = 1;
  constexpr float timeUntilFadeOut = 1.2f;
  const auto setAlpha = [text](float to) { text->SetMultiplier({1, 1, 1, to}); };
  // Hides the text until the fade-in takes over; otherwise it could appear with the opacity left
  // from the last run.
  setAlpha(0);
  Tween::Value(text, 0, 1, fadeInDuration, setAlpha)->SetUnscaled();
  // Fades out from 1.2 s to 2.2 s, so the text vanishes shortly after its rise ends at 2 s.
  const Ref<Tween> fadeOut = Tween::Value(text, 1, 0, fadeOutDuration, setAlpha);
  fadeOut->SetDelay(timeUntilFadeOut)->SetUnscaled()->OnComplete(To(text.Get(), [text] { text->object->SetActive(false); }));
}

void PerformanceIndexInfo::KillAnimation() {
  targetPi.reset();
  if (countRoutine) countRoutine->Stop();
  Tween::KillAll(&rect);
  // The pulse may have been stopped at any scale between 1 and 1.25.
  rect.SetLocalScale(1);
  if (flash) {
    Tween::KillAll(flash);
    flash->SetAlpha(0);
  }
  if (plusAmountText) {
    // The fades belong to the label, the rise and growth to its rect, so both need a call. This
    // also drops the delayed fade-out, which is why the text is hidden here.
    Tween::KillAll(plusAmountText);
    Tween::KillAll(&plusAmountText->rect);
    plusAmountText->object->SetActive(false);
  }
}

void PerformanceIndexInfo::FlashValue(float duration) {
  // Ends an earlier flash, so that repeated calls start again at full strength. KillAnimation
  // doesn't touch this flash.
  Tween::KillAll(valueFlash);
  valueFlash->object->SetActive(true);
  valueFlash->SetAlpha(flashAlpha);
  Tween::Fade(valueFlash, 0, duration)->SetUnscaled();
}

// ---- not called by the game yet

void PerformanceIndexInfo::LockPI() {
  valueText->SetText("???");
  valueText->SetColor(Color::Hex(0x808080));
}
