#include "ui/garage/GarageLevelUpAnimation.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/garage/CarHeader.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/CarUpgradeButton.h"
#include "ui/garage/CarUpgradeProgressBar.h"
#include "ui/garage/GarageCarView.h"
#include "ui/garage/GarageCarViewCarInfo.h"
#include "ui/garage/LevelUpCardFoldout.h"
#include "ui/home/Header.h"

using namespace engine;

REGISTER(GarageLevelUpAnimation);

// Names of the tweens, with which Stop ends them.
static constexpr const char* bounceId = "garageCarBounce";
static constexpr const char* flashId = "garageCarFlash";

void GarageLevelUpAnimation::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(m_CardFoldout);
  FIELD(m_CarParticles);
  FIELD(m_CoinShowerProxy);
  FIELD(m_TierGainContainer);
  FIELD(m_TierGainText);
}

void GarageLevelUpAnimation::AtCreation() {
  mGarageView = object->Get<GarageCarView>(Scope::Ancestors, Inactive::Include);
  m_CardFoldout->CardExitCompleted.Add<&GarageLevelUpAnimation::BounceCar>(this);
  m_CardFoldout->object->SetActive(false);
  m_CarParticles->object->SetActive(false);
  m_TierGainContainer->object->SetActive(false);
}

// If the popup closes during the animation, updates the power in the header at once. Otherwise the header would wait for coins that
// no longer arrive.
void GarageLevelUpAnimation::AtDisable() {
  if (sequenceRoutine) UI::Header::UpdatePowerImmediately();
}

Ref<GarageCarViewCarInfo> GarageLevelUpAnimation::InfoView() const { return mGarageView->CarInfoView(); }

// ---- the sequence

void GarageLevelUpAnimation::Play(Shared<UserCarData> userCarData) {
  Stop();
  mUserCarData = std::move(userCarData);
  mNewLevel = mUserCarData->GetUpgradeLevel();
  mOldLevel = mNewLevel - 1;
  m_CardFoldout->Bind(mUserCarData->DCar(), [this] { return CarPosition(); });
  sequenceRoutine = StartRoutine(Sequence());
}

Routine GarageLevelUpAnimation::Sequence() {
  constexpr float barDelay = .5f;     // s from the car's flash to that of the first stat bar
  constexpr float barInterval = .1f;  // s from one bar's flash to the next bar's
  constexpr float levelDelay = .3f;   // s until the new level appears, after the performance index has begun to rise

  const Ref<GarageCarViewCarInfo> info = InfoView();
  info->ButtonUpgrade()->ProgressBar()->PlayLevelUpAnimation(To<&GarageLevelUpAnimation::HideButtonAtLastLevel>(this));
  m_CardFoldout->Play();
  Routine cards = m_CardFoldout->WaitUntilComplete();
  co_await cards;
  m_CardFoldout->object->SetActive(false);

  FlashCar();
  BurstParticles();
  Data_Audio::sounds().UIGarageFitPart()->Play();
  co_await RealSeconds(barDelay);
  for (const Ref<StatBar>& bar : info->StatBars()) {
    barRoutines.push_back(StartRoutine(GrowBar(bar)));
    co_await RealSeconds(barInterval);
  }

  RaisePerformanceIndex();
  co_await RealSeconds(levelDelay);
  info->Header()->PlayLevelUpAnimation();
  info->ButtonUpgrade()->PlayLevelUpAnimation(mNewLevel);
  sequenceRoutine = nullptr;  // counts as finished, although the last effects still run: there is nothing left to skip
  OnAnimationCompleted();
  SendPowerToHeader();
}

bool GarageLevelUpAnimation::TrySkip() {
  const bool wasPlaying = bool(sequenceRoutine);
  Stop();
  if (!wasPlaying) return false;
  ShowFinalState();
  UI::Header::UpdatePowerImmediately();
  OnAnimationCompleted();
  return true;
}

void GarageLevelUpAnimation::Stop() {
  if (sequenceRoutine) sequenceRoutine->Stop();
  for (auto& routine : barRoutines)
    if (routine) routine->Stop();
  barRoutines.clear();
  Tween::CompleteAndKillAll(bounceId);
  Tween::CompleteAndKillAll(flashId);
  m_CardFoldout->object->SetActive(false);
  m_CarParticles->object->SetActive(false);
  m_TierGainContainer->object->SetActive(false);
}

void GarageLevelUpAnimation::ShowFinalState() {
  const Ref<GarageCarViewCarInfo> info = InfoView();
  info->ButtonUpgrade()->StopLevelUpAnimation();
  info->ButtonUpgrade()->ProgressBar()->UpdateView();
  info->Header()->StopLevelUpAnimation();
  info->Header()->PiInfo()->UpdateDisplay(*mUserCarData, {.animated = true});
  for (const Ref<StatBar>& bar : info->StatBars()) bar->Init(mUserCarData, mNewLevel, Transition::Animated);
  HideButtonAtLastLevel();
}

// ---- the car

Vector2 GarageLevelUpAnimation::CarPosition() const {
  const auto car = mGarageView->CarView()->GetCurrentVehicle();
  return mGarageView->CarScreenPosition(car ? car->Data.bodyOffsetYGarage : 0);
}

void GarageLevelUpAnimation::BounceCar() {
  const auto car = mGarageView->CarView()->GetCurrentVehicle();
  if (!car) return;
  Tween::CompleteAndKillAll(bounceId);
  const Ref<Transform> transform = car->object->Transform();
  auto setHeight = [transform, view = mGarageView](float height) {
    transform->SetLocalScale({1, height, 1});
    view->SetNotifyUpdate();
  };
  constexpr float startHeight = 1.1f;  // scale of the car's height
  constexpr float duration = .1f;      // s; equals the interval between the cards
  setHeight(startHeight);
  Tween::Value(transform, startHeight, 1, duration, setHeight)->SetId(bounceId)->SetUnscaled();
}

void GarageLevelUpAnimation::FlashCar() {
  const auto car = mGarageView->CarView()->GetCurrentVehicle();
  if (!car || !car->PaintMaterial) return;
  static const PropertyId glow = "_InvincibleGlow";  // otherwise used for cars that can't be damaged for a while
  const Ref<Material> paint = car->PaintMaterial;
  auto setGlow = [paint, view = mGarageView](float to) {
    paint->SetFloat(glow, to);
    view->SetNotifyUpdate();
  };
  constexpr float duration = .35f;  // s
  setGlow(1);
  Tween::Value(paint, 1, 0, duration, setGlow)->SetId(flashId)->SetUnscaled();
}

void GarageLevelUpAnimation::BurstParticles() {
  m_CarParticles->SetPosition(Vector3(CarPosition(), 0));
  m_CarParticles->object->SetActive(false);  // the particles start when their object is switched on
  m_CarParticles->object->SetActive(true);
}

// ---- the gains

Routine GarageLevelUpAnimation::GrowBar(Ref<StatBar> bar) {
  constexpr float flashDuration = .5f;  // s
  constexpr float growthDelay = .3f;    // s: the bar grows while its flash fades
  bar->Init(mUserCarData, mOldLevel, Transition::Instant);
  bar->Flash(flashDuration);
  co_await RealSeconds(growthDelay);
  bar->Init(mUserCarData, mNewLevel, Transition::Animated);
}

// Counts the performance index up to its new value, and shows by how much it rises.
void GarageLevelUpAnimation::RaisePerformanceIndex() {
  const Row<DUpgradeData> upgrades = mUserCarData->UpgradeData();
  const int oldIndex = upgrades->CalculatePI(mOldLevel);
  const int newIndex = upgrades->CalculatePI(mNewLevel);
  const Ref<PerformanceIndexInfo> indexInfo = InfoView()->Header()->PiInfo();
  indexInfo->FlashValue(/*duration=*/2);
  indexInfo->AnimatePI(oldIndex, newIndex);

  constexpr float visibleTime = 2.5f;  // s, before the gain fades out
  constexpr float fadeDuration = .5f;  // s
  m_TierGainText->SetText("+" + StringHelpers::FormatValueCommas(newIndex - oldIndex));
  Tween::KillAll(m_TierGainContainer);
  m_TierGainContainer->SetAlpha(1);
  m_TierGainContainer->object->SetActive(true);
  Tween::Fade(m_TierGainContainer, 0, fadeDuration)->SetDelay(visibleTime)->SetUnscaled();
}

void GarageLevelUpAnimation::HideButtonAtLastLevel() {
  if (mUserCarData->IsMaxUpgradeLevel()) InfoView()->ButtonUpgrade()->object->SetActive(false);
}

// Lets the power gained fly into the header, except for cars on loan, which don't add to the player's power.
void GarageLevelUpAnimation::SendPowerToHeader() {
  if (mUserCarData->IsSpecialCar()) return;
  m_CoinShowerProxy->SetPosition(Vector3(CarPosition(), 0));
  UI::Header::CurrencyShower(eCurrencyType::Power, Data_Upgrades::Settings().Globals()->pointsPerUpgradeLevel,
      {.start = m_CoinShowerProxy, .showOverPopup = true, .withTextAnimation = true});
}
