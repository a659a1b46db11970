/*
 * Works out what the garage shows about one car and which actions the player may take with it.
 * OnBinding stores the car's data row and the player's own car of that kind, which can be null,
 * and the Bind and Update methods fill the widgets from these. The Can and Is checks combine both
 * with the garage view's settings and cache nothing. The widgets keep what they were last told, so
 * after a change of level or orientation the matching Update method has to run again.
 */
#include "ui/garage/GarageCarViewCarInfo.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/races/DRace.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/garage/CarEventInfo.h"
#include "ui/garage/CarHeader.h"
#include "ui/garage/CarHeroUpgradeInfo.h"
#include "ui/garage/CarRepairInfo.h"
#include "ui/garage/CarUnlockInfo.h"
#include "ui/garage/CarUpgradeButton.h"
#include "ui/garage/GarageCarView.h"

using namespace engine;

REGISTER(GarageCarViewCarInfo);

void GarageCarViewCarInfo::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Header);
  FIELD(m_RepairInfo);
  FIELD(m_StatBarPrefab);
  FIELD(m_EventInfo);
  FIELD(m_HeroCarInfo);
  FIELD(m_OnLoanInfo);
  FIELD(m_UnlockInfoElements);
  FIELD(m_HideableGroups);
  FIELD(m_ButtonUpgrade);
  FIELD(m_ButtonRace);
  FIELD(m_ButtonCustomizeLarge);
  FIELD(m_ButtonCustomizeSmall);
  FIELD(m_ButtonRaceBackground);
  FIELD(m_ButtonRaceLabel);
  FIELD(m_ButtonRacePILock);
  FIELD(m_ButtonRacePILabel);
}

void GarageCarViewCarInfo::AtCreation() {
  mGarageView = object->Get<GarageCarView>(Scope::Ancestors, Inactive::Include);
  m_RepairInfo->Button()->onClick.Add<&GarageCarViewCarInfo::OpenRepair>(this);
  m_RepairInfo->DrivableChanged.Add<&GarageCarView::UpdateNotDrivableSign>(mGarageView.Get());
  m_ButtonUpgrade->onClick.Add<&GarageCarViewCarInfo::OnUpgradeClicked>(this);
  for (const Ref<KovraButton>& button : {m_ButtonCustomizeLarge, m_ButtonCustomizeSmall})
    button->onClick.Add<&GarageCarViewCarInfo::OnCustomizeClicked>(this);
  m_ButtonRace->onClick.Add<&GarageCarViewCarInfo::OnRaceClicked>(this);
  mStatBars = StatBar::MakeAll(m_StatBarPrefab);
}

void GarageCarViewCarInfo::AtEnable() { ResponsiveOrientationTrigger::OnChanged.Add<&GarageCarViewCarInfo::TriggerResponse>(this); }

// OnChanged doesn't belong to this panel, so the Add in AtEnable needs this Remove; otherwise a
// disabled panel would still be called.
void GarageCarViewCarInfo::AtDisable() {
  ResponsiveOrientationTrigger::OnChanged.Remove<&GarageCarViewCarInfo::TriggerResponse>(this);
}

void GarageCarViewCarInfo::TriggerResponse(bool) {
  // A rotation can arrive before the first binding, when there is no car whose overrides could be
  // looked up.
  if (mCarData) UpdateFooterButtonActiveStates();
  if (curPopup) curPopup->RepositionFingerPopup(&m_ButtonRace->rect);
}

// ---- what is allowed

const GarageCarViewData& GarageCarViewCarInfo::Settings() const { return *mGarageView->Data(); }

// Cars can be on loan in two ways, which allow different actions:
//                                 upgrade   customise
//   the player's own car          yes       yes
//   lent by an event, for days    yes       no
//   lent by the selected race     no        no

bool GarageCarViewCarInfo::IsLentByEvent() const { return mCarUserData && mCarUserData->IsSpecialCar(); }

// A missing override counts as no here, while CanRaceCar falls back on ownership. Ownership isn't
// asked, so an override of true makes even an owned car count as on loan, which rules out
// customising.
bool GarageCarViewCarInfo::IsLentForRace() const {
  return Settings().AllowRace && Settings().GetCarOverrides(mCarData).AllowRace.value_or(false);
}

bool GarageCarViewCarInfo::IsOnLoan() const { return IsLentByEvent() || IsLentForRace(); }

bool GarageCarViewCarInfo::CanUpgradeCar() const {
  return mCarUserData && !mCarUserData->IsMaxUpgradeLevel() && Settings().AllowUpgrade;
}

bool GarageCarViewCarInfo::CanCustomizeCar() const { return mCarUserData && !IsOnLoan() && Settings().AllowCustomize; }

bool GarageCarViewCarInfo::CanRaceCar() const {
  if (!Settings().AllowRace) return false;
  // A car that an event lends can only race in a mode that requires a certain car, such as the event's own series.
  const Row<DGameMode> mode = Storage::User().ProgressData().currentGameMode;
  if (IsLentByEvent() && mode && mode->RestrictedCar().empty()) return false;
  // The override wins over ownership in both directions: true admits a car that the player lacks,
  // false bars one that they own. Only without an override does ownership decide.
  const bool isOwned = bool(mCarUserData);
  return Settings().GetCarOverrides(mCarData).AllowRace.value_or(isOwned);
}

// A car that the race lends to the player is always strong enough.
bool GarageCarViewCarInfo::IsStrongEnough() const {
  const Row<DRace> race = Settings().SelectedRace;
  if (!race || !race->carOverride.empty()) return true;
  // Without a car of their own, the player counts as 0. An equal index is enough: if requiredPI is
  // 500, 500 passes and 499 doesn't.
  const int performanceIndex = mCarUserData ? mCarUserData->CurrentPerformanceIndex() : 0;
  return performanceIndex >= race->requiredPI;
}

// ---- what is shown

void GarageCarViewCarInfo::OnBinding(Row<DCar> car) {
  // Both fields have to be set before the calls below, which read them directly or through the
  // checks.
  mCarData = car;
  mCarUserData = mGarageView->SelectedUserCarData();
  BindHeader();
  m_RepairInfo->object->SetActive(bool(mCarUserData));
  m_RepairInfo->Bind(mCarUserData);
  BindSpecialEventInfo();
  m_HeroCarInfo->Bind(mCarData);
  BindUnlockInfo();

  // Until AnimateIn has run once, the bars jump to their values; later bindings animate them.
  UpdateStatBars(mHasAnimatedIn ? Transition::Animated : Transition::Instant);
  UpdateFooterButtonActiveStates();
  if (CanUpgradeCar()) m_ButtonUpgrade->Bind(mCarUserData);
}

// Leaves mCarData and mCarUserData as they are, so the checks go on answering for the last car
// until the next binding.
void GarageCarViewCarInfo::OnUnbinding(Row<DCar>) {
  m_RepairInfo->Unbind();
  m_OnLoanInfo->Unbind();
  m_EventInfo->Unbind();
}

void GarageCarViewCarInfo::BindHeader() {
  const bool isOnLoan = IsOnLoan();
  m_Header->PiInfo()->SetShowMaxPI(mCarUserData || !isOnLoan);  // before Bind, which writes the performance index
  m_Header->Bind(mCarData, mCarUserData, Settings().GetCarOverrides(mCarData).UpgradeLevel);
  if (isOnLoan) m_Header->PiInfo()->SetOwnedState();  // after Bind, which greys the index of cars that the player doesn't own
}

void GarageCarViewCarInfo::BindSpecialEventInfo() {
  const bool isOnLoan = IsOnLoan();
  m_OnLoanInfo->object->SetActive(isOnLoan);
  m_OnLoanInfo->Bind(isOnLoan ? mCarData : nullptr);
  // True if the popup offers racing but not with this lent car, for example an event's car while
  // the current mode requires no certain car. Otherwise event stays null, which hides its panel.
  const bool isReservedForEvent = isOnLoan && Settings().AllowRace && !CanRaceCar();
  const Shared<SpecialEventInfo> event =
      isReservedForEvent ? Storage::User().ProgressData().GetSpecialEventInfoForCar(mCarData) : nullptr;
  m_EventInfo->object->SetActive(bool(event));
  m_EventInfo->Bind(event);
}

void GarageCarViewCarInfo::BindUnlockInfo() {
  const bool isUnavailable = !mCarUserData && !CanRaceCar();
  m_UnlockInfoElements->object->SetActive(isUnavailable);
  if (isUnavailable) m_UnlockInfoElements->Show(mCarData);
}

void GarageCarViewCarInfo::UpdateStatBars(Transition transition) {
  const int lentLevel = Settings().GetCarOverrides(mCarData).UpgradeLevel;  // of a car that the player doesn't own
  const bool isUsable = mCarUserData || IsLentForRace();
  for (const Ref<StatBar>& bar : mStatBars) {
    if (mCarUserData) bar->Init(mCarUserData, mCarUserData->GetUpgradeLevel(), transition);
    else bar->Init(mCarData, lentLevel, transition);
    bar->ToggleEnabled(isUsable);
  }
}

// Shows the buttons that apply to the car. In portrait, the race button takes the place of the large customise button.
void GarageCarViewCarInfo::UpdateFooterButtonActiveStates() {
  const bool isPortrait = IsPortrait();
  const bool canRace = CanRaceCar();
  const bool canCustomize = CanCustomizeCar();
  m_ButtonUpgrade->object->SetActive(CanUpgradeCar());
  // If customising is allowed, these two conditions are opposites, so exactly one size shows:
  // small in portrait with a race button, large in landscape or without one.
  m_ButtonCustomizeSmall->object->SetActive(canCustomize && canRace && isPortrait);
  m_ButtonCustomizeLarge->object->SetActive(canCustomize && !(canRace && isPortrait));
  UpdateRaceButton();
}

void GarageCarViewCarInfo::UpdateRaceButton() {
  const bool canRace = CanRaceCar();
  const bool isTooWeak = canRace && !IsStrongEnough();
  m_ButtonRace->object->SetActive(canRace);
  m_ButtonRace->SetInteractable(!isTooWeak);
  for (const Ref<Graphic>& graphic : {m_ButtonRaceBackground, m_ButtonRaceLabel})
    graphic->SetMultiplier({1, 1, 1, isTooWeak ? .4f : 1});
  m_ButtonRacePILock->SetActive(isTooWeak);
  // SelectedRace can't be null here: without a race, IsStrongEnough returns true, so isTooWeak is
  // false.
  if (isTooWeak) m_ButtonRacePILabel->SetText(std::to_string(Settings().SelectedRace->requiredPI));
}

void GarageCarViewCarInfo::RefreshCustomisationVisuals() {
  if (m_ButtonUpgrade->object->IsSwitchedOn()) m_ButtonUpgrade->RefreshCardThumbnails();
}

void GarageCarViewCarInfo::SetHideableGroupsVisible(bool visible, Transition transition) {
  const float alpha = visible ? 1 : 0;
  for (const Ref<CanvasGroup>& group : m_HideableGroups) {
    // Stops a fade that is still running, which would otherwise go on changing the alpha: a short
    // drag can bring the panels back within the .25 seconds that hiding them takes.
    Tween::KillAll(group);
    group->SetBlocksTouches(visible);
    if (transition == Transition::Instant) group->SetAlpha(alpha);
    else Tween::Fade(group, alpha, .25f)->SetEase(Ease::InQuad)->SetUnscaled();
  }
}

// Expects a bound car, since the stat bars and the tutorial read it.
void GarageCarViewCarInfo::AnimateIn() {
  m_Header->TransitionIn();
  UpdateStatBars(Transition::Instant);
  mHasAnimatedIn = true;
  ShowTutorial();
}
