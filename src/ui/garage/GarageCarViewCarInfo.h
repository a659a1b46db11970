#pragma once
#include <vector>
#include "engine/core/Event.h"
#include "game/profile/UserCarData.h"
#include "toolkit/framework/Transition.h"
#include "toolkit/widgets/DataBinderBehaviour.h"
#include "ui/garage/StatBar.h"

class CarEventInfoView;
class CarHeader;
class CarHeroInfo;
class CarRepairInfo;
class CarSpecialEventInfo;
class CarUnlockInfoElements;
class CarUpgradeButton;
class GarageCarView;
class KovraButton;
class UIPopupBase;
struct GarageCarViewData;
namespace UI::Popups {
class ConversationPopup;
struct FingerPopupSettings;
}  // namespace UI::Popups

// Information about a car of the garage, and what the player can do with it: upgrade, repair, customise, race.
//   GarageCarViewCarInfo.cpp           what is shown and allowed
//   GarageCarViewCarInfoActions.cpp    what its buttons do, and the tutorials
class GarageCarViewCarInfo : public DataBinderBehaviour<Row<DCar>> {
 public:
  void AnimateIn();                                                    // also shows the tutorial that the player has reached
  void RefreshCustomisationVisuals();                                  // updates the car's pictures after its look has changed
  void SetHideableGroupsVisible(bool visible, Transition transition);  // the panels that are hidden while the car is turned
  engine::Event<> RaceButtonClicked;                                   // not sent for a car that has to be repaired first

  // ---- whether popup, race and car allow an action
  bool CanUpgradeCar() const;
  bool CanCustomizeCar() const;
  bool CanRaceCar() const;

  // ---- parts that the animation of an upgrade changes
  engine::Ref<CarHeader> Header() const { return m_Header; }
  const StatBar::All& StatBars() const { return mStatBars; }
  engine::Ref<CarUpgradeButton> ButtonUpgrade() const { return m_ButtonUpgrade; }

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  engine::Ref<KovraButton> ButtonRace() const { return m_ButtonRace; }

 protected:
  void OnBinding(Row<DCar> car) override;
  void OnUnbinding(Row<DCar> car) override;

 private:
  // ---- what is allowed
  const GarageCarViewData& Settings() const;  // what the popup allows, and which race is selected
  bool IsLentByEvent() const;
  bool IsLentForRace() const;   // lent for the selected race, by the race itself or by its event
  bool IsOnLoan() const;        // lent in any way
  bool IsStrongEnough() const;  // for the selected race

  // ---- what is shown
  void BindHeader();
  void BindSpecialEventInfo();
  void BindUnlockInfo();
  void UpdateStatBars(Transition transition);
  void UpdateFooterButtonActiveStates();
  void UpdateRaceButton();
  void TriggerResponse(bool isPortrait);  // called after the device was rotated

  // ---- buttons, and the popups that they open
  void OnUpgradeClicked();
  void OnUpgradeResponse();
  void OpenRepair();
  void OnRepairPopupClosed(engine::Ref<UIPopupBase> popup);
  void OnCustomizeClicked();
  void OnRaceClicked();
  void LogPress(const char* button) const;

  // ---- tutorials
  void ShowTutorial();
  void ShowUpgradeTutorial();
  void FinishUpgradeTutorial(bool isUpgraded);
  void PointAtRace(const UI::Popups::FingerPopupSettings& settings);
  engine::Routine PointAtRaceAfterDelay();

  // ---- set by the template
  engine::Ref<CarHeader> m_Header;
  engine::Ref<CarRepairInfo> m_RepairInfo;
  engine::Ref<StatBar> m_StatBarPrefab;
  engine::Ref<CarEventInfoView> m_EventInfo;                // before a race that a car on loan can't enter: names the car's event
  engine::Ref<CarHeroInfo> m_HeroCarInfo;                   // the bonus of a hero car
  engine::Ref<CarSpecialEventInfo> m_OnLoanInfo;            // marks cars on loan, and shows how much time is left
  engine::Ref<CarUnlockInfoElements> m_UnlockInfoElements;  // how to get a car that the player lacks
  std::vector<engine::Ref<engine::CanvasGroup>> m_HideableGroups;
  engine::Ref<CarUpgradeButton> m_ButtonUpgrade;
  engine::Ref<KovraButton> m_ButtonRace;
  engine::Ref<KovraButton> m_ButtonCustomizeLarge;
  engine::Ref<KovraButton> m_ButtonCustomizeSmall;
  engine::Ref<engine::Graphic> m_ButtonRaceBackground;
  engine::Ref<engine::Graphic> m_ButtonRaceLabel;
  engine::Ref<engine::SceneObject> m_ButtonRacePILock;  // covers the button if the car is too weak for the race
  engine::Ref<engine::TextLabel> m_ButtonRacePILabel;   // the performance index (PI) that the race requires

  // ---- state
  struct CarState {
    float condition = 1;  // as UserCarData::RepairPercent: from 0 (a wreck) to 1 (repaired)
    int level = 0;
  };
  engine::Ref<GarageCarView> mGarageView;
  Row<DCar> mCarData;                        // the kind of car that is shown
  engine::Shared<UserCarData> mCarUserData;  // the player's car of this kind; null if there is none
  StatBar::All mStatBars;
  bool mHasAnimatedIn = false;
  CarState before;                                      // the car's state when the popup for an upgrade or a repair opened
  engine::Ref<UI::Popups::ConversationPopup> curPopup;  // the finger that points at the race button in tutorials
};
