#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/missions/FTUETracker.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/garage/CarHeader.h"
#include "ui/garage/CarRepairInfo.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/CarUpgradeButton.h"
#include "ui/garage/GarageCarPopup.h"
#include "ui/garage/GarageCarView.h"
#include "ui/garage/GarageCarViewCarInfo.h"
#include "ui/garage/GarageLevelUpAnimation.h"
#include "ui/garage/GaragePurchasePopup.h"
#include "ui/garage/GarageRushPopup.h"
#include "ui/home/Header.h"
#include "ui/home/HeaderBars.h"

using namespace engine;
using UI::Popups::ConversationPopup;

void GarageCarViewCarInfo::LogPress(const char* button) const {
  const Row<DGameMode> mode = Storage::User().ProgressData().currentGameMode;
  const bool isInSeries = mode && mode->GameMode() == eGameMode::SpecialEvent;
  auto& events = Data_Common::Tracking();
  const auto event = isInSeries ? events.Hero_Escort() : events.Event_Garage();  // despite its name, Hero_Escort is for all series
  event->LogEvent({.action = {"Press"}, .label = {button}});
}

// ---- upgrades

void GarageCarViewCarInfo::OnUpgradeClicked() {
  // After the last upgrade, the button stays visible until the animation has ended.
  if (!CanUpgradeCar() || !mGarageView->CarView()->IsCurrentCarLoaded()) return;
  before = {.condition = mCarUserData->RepairPercent(), .level = mCarUserData->GetUpgradeLevel()};
  GaragePurchasePopup::ShowGaragePurchasePopup(mCarUserData, To<&GarageCarViewCarInfo::OnUpgradeResponse>(this));
  FTUETracker::CompleteObjective("Upgrade_Car");
  LogPress("Upgrade");
}

// Called after the purchase; in the upgrade tutorial even if it has failed.
void GarageCarViewCarInfo::OnUpgradeResponse() {
  if (IsDestroyed() || !mCarUserData) return;
  // If the garage tab opens the popup again with these settings, it shows this car.
  if (const Shared<GarageCarPopupSettings> settings = GarageCarPopup::cachedGarageCarPopupSettings)
    settings->GarageViewData.SelectedCar = mCarUserData->DCar();

  // The car's repair may have progressed while the popup was open.
  mGarageView->UpdateNotDrivableSign();
  m_RepairInfo->AnimateToValueFrom(before.condition, mCarUserData->RepairPercent());

  const bool isUpgraded = mCarUserData->GetUpgradeLevel() > before.level;
  const bool isTutorial = Storage::User().TutorialData().IsTutorialInProgress(Tutorial::Upgrade);
  if (isUpgraded) mGarageView->PlayLevelUpAnimation(/*canSkip=*/!isTutorial);
  m_Header->UpdateTierTooltip();
  UpdateRaceButton();  // the car may be strong enough now
  if (isTutorial) FinishUpgradeTutorial(isUpgraded);
}

// ---- repairs

void GarageCarViewCarInfo::OpenRepair() {
  if (!mCarUserData || mCarUserData->Damage() <= 0) return;
  before.condition = mCarUserData->RepairPercent();
  GarageRushPopup::ShowRushRepairPopup(mCarUserData, To<&GarageCarViewCarInfo::OnRepairPopupClosed>(this));
  LogPress("Repair");
}

// popup: null after a free repair.
void GarageCarViewCarInfo::OnRepairPopupClosed(Ref<UIPopupBase> popup) {
  if (IsDestroyed() || !mCarUserData) return;
  const Ref<GarageRushPopup> rushPopup = popup.As<GarageRushPopup>();
  if (rushPopup && !rushPopup->DidRushSuccessfully()) return;
  mGarageView->UpdateNotDrivableSign();
  m_RepairInfo->AnimateToValueFrom(before.condition, mCarUserData->RepairPercent());
}

// ---- customising and racing

void GarageCarViewCarInfo::OnCustomizeClicked() {
  if (mGarageView->CarView()->IsCurrentCarLoaded()) mGarageView->GotoViewMode(GarageCarView::ViewMode::Customize);
}

void GarageCarViewCarInfo::OnRaceClicked() {
  LogPress("Race");
  if (mCarUserData && !mCarUserData->IsCarDrivable()) return OpenRepair();
  Data_Audio::sounds().UIGameSetupRaceClick()->Play();
  RaceButtonClicked();
}

// ---- tutorials: how to upgrade, and the way to the race

// Raises the header's power bar above the dark background of the tutorial, which explains that upgrades raise the player's power.
static void SetPowerBarRaised(bool isRaised) {
  const Ref<UI::Header> header = UI::Header::InstanceOrDefault();
  const auto bar = header ? header->object->Get<UI::PowerBar>(Scope::Descendants, Inactive::Include) : nullptr;
  if (!bar) return;
  if (isRaised) bar->RaiseOnTop();
  else bar->BringBackToNomalLayer();
}

void GarageCarViewCarInfo::ShowTutorial() {
  UserTutorialData& tutorials = Storage::User().TutorialData();
  // If the game was closed after the purchase, the tutorial is still in progress. It can't be repeated without further cards.
  const bool hasBought = tutorials.GetTutorialProgress(Tutorial::Upgrade) == UpgradeStep::HasBoughtUpgrade;
  if (hasBought && mCarUserData && !mCarUserData->CanCarBeUpgraded()) tutorials.SetTutorialComplete(Tutorial::Upgrade);

  if (tutorials.IsTutorialInProgress(Tutorial::Upgrade) && CanUpgradeCar()) ShowUpgradeTutorial();
  else if (tutorials.IsCarRestricted()) PointAtRace({.darkenBG = true});
}

void GarageCarViewCarInfo::ShowUpgradeTutorial() {
  UI::Popups::ConversationPopupSettings settings;
  settings.BlockClickThrough = true;
  settings.OnClosed = To(this, [](Ref<UIPopupBase>) { SetPowerBarRaised(false); });
  settings.TutorialSettings =
      UI::Popups::TutorialPopupSettings{.TutorialTarget = &m_ButtonUpgrade->rect, .ShowPointer = true, .ButtonEnabled = true};

  const auto conversation = ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_UpgradeInfo_1(), settings);
  if (!conversation) return;
  SetPowerBarRaised(true);
  UIPopupManager::DelayPopupShow(conversation, /*delay=*/.1f);
}

void GarageCarViewCarInfo::FinishUpgradeTutorial(bool isUpgraded) {
  Storage::User().TutorialData().SetTutorialComplete(Tutorial::Upgrade);
  if (isUpgraded) StartRoutine(PointAtRaceAfterDelay());
  else PointAtRace({.darkenBG = false});
}

// Locks the input during the animation of the upgrade, so that the player can't leave before the finger points at the race.
Routine GarageCarViewCarInfo::PointAtRaceAfterDelay() {
  {
    const UIInputLockScope lock(/*lockInput=*/true);
    co_await RealSeconds(GarageLevelUpAnimation::approximateDuration);
  }
  PointAtRace({.darkenBG = false});
}

void GarageCarViewCarInfo::PointAtRace(const UI::Popups::FingerPopupSettings& settings) {
  if (CanRaceCar()) curPopup = ConversationPopup::ShowFingerPopup(&m_ButtonRace->rect, settings);
}
