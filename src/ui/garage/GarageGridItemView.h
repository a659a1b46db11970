#pragma once
#include <string>
#include <vector>
#include "game/race/modes/GaragePopupSettings.h"
#include "toolkit/widgets/DataBinderBehaviour.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/ProgressBar.h"
#include "ui/garage/CarPIBar.h"

class CarSpecialEventInfo;
class UserCarData;

// A car of the grid. The base contains what the selected race changes about the car.
struct GarageGridItemModel : GarageCarOverrides {
  Row<DCar> CarData;
};

// A part of GarageGridItemView, for cars that the player has: the car's level, its cards for the next level, and its damage.
class GarageGridItemOwnedCarInfo : public DataBinderBehaviour<engine::Shared<UserCarData>> {
 public:
  void UpdateView() {
    UpdateLevelInfo();
    UpdateDamageInfo();
  }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Shared<UserCarData>) override { UpdateView(); }

 private:
  void UpdateLevelInfo();
  void UpdateDamageInfo();
  engine::Ref<engine::TextLabel> m_LevelLabel;
  engine::Ref<ProgressBar> m_LevelBar;
  engine::Ref<ProgressBar> m_DamageBar;            // the car's condition: full if it has no damage
  engine::Ref<engine::SceneObject> m_LevelMaxBar;  // replaces the bar of cards at the last level
};

// The card of one car in the garage: its picture, its strength, and what can be done with it. Recycled for other cars as the list
// scrolls.
class GarageGridItemView : public DataBinderBehaviour<engine::Shared<GarageGridItemModel>> {
 public:
  engine::Callback<engine::Ref<GarageGridItemView>> OnClickHandler;
  Row<DCar> CarData() const { return mCarData; }
  engine::Shared<::UserCarData> UserCarData() const { return mUserCarData; }  // null if the player doesn't have it
  bool IsInGarage() const { return IsOwned() || IsLoaned(); }
  bool IsOwned() const { return ownership == Ownership::Owned; }
  bool IsLoaned() const { return ownership == Ownership::Lent; }    // an event or a race lends the car to the player
  bool IsLocked() const { return ownership == Ownership::Locked; }  // the player hasn't reached the level required for the car
  engine::Ref<engine::RectTransform> RectTransform() const { return &engine::RectOf(*object); }
  void ShowAsRecommended(bool to) { m_RecommendedBadge->SetActive(to); }
  void RefreshView();  // has to be called when the car's level, damage, cards or look may have changed

  void AtCreation() override;
  void AtEnable() override { RefreshView(); }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Shared<GarageGridItemModel> model) override;
  void OnUnbinding(engine::Shared<GarageGridItemModel>) override;

 private:
  enum class Ownership { None, Owned, Lent, Locked };
  Ownership OwnershipOf(const GarageGridItemModel& model) const;
  void OnClicked() { OnClickHandler(this); }
  void UpdateInfoView();
  void UpdateState();
  bool CanUpgradeCar() const;
  void ReloadThumbnail();

  engine::Ref<engine::Image> m_BackgroundImage;  // not changed by code
  engine::Ref<engine::Image> m_StateFrame;
  engine::Ref<engine::Image> m_RarityBadgeImage;
  engine::Ref<engine::Image> m_CarTypeImage;
  engine::Ref<engine::RawImage> m_ThumbnailImage;
  engine::Ref<engine::TextLabel> m_CarNameText;
  engine::Ref<engine::TextLabel> m_CarManufacturerText;
  engine::Ref<engine::TextLabel> m_StateText;
  engine::Ref<engine::SceneObject> m_HeroBadge;
  engine::Ref<engine::SceneObject> m_RecommendedBadge;
  engine::Ref<engine::SceneObject> m_UpgradeIcon;
  engine::Ref<engine::SceneObject> m_RepairIcon;
  engine::Ref<engine::SceneObject> m_LockIcon;
  engine::Ref<CarSpecialEventInfo> m_OnLoanBadge;
  engine::Ref<CarPIBar> m_PIBar;
  engine::Ref<GarageGridItemOwnedCarInfo> m_OwnedCarInfo;

  Row<DCar> mCarData;
  engine::Shared<::UserCarData> mUserCarData;
  Ownership ownership = Ownership::None;
};
