#pragma once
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

// The part of GarageGridItemView for cars that the player has: the car's level, its cards for the next level, and its damage.
class GarageGridItemOwnedCarInfo : public engine::Component {
 public:
  void UpdateView(const UserCarData& car) {
    UpdateLevelInfo(car);
    UpdateDamageInfo(car);
  }
  void Declare(engine::Declaration& d) override;

 private:
  void UpdateLevelInfo(const UserCarData& car);
  void UpdateDamageInfo(const UserCarData& car);
  engine::Ref<engine::TextLabel> m_LevelLabel;
  engine::Ref<ProgressBar> m_LevelBar;
  engine::Ref<ProgressBar> m_DamageBar;            // the car's condition: full if it has no damage
  engine::Ref<engine::SceneObject> m_LevelMaxBar;  // replaces the bar of cards at the last level
};

// The card of one car in the garage: its picture, its strength, and what can be done with it. Recycled for other cars as the list
// scrolls.
class GarageGridItemView : public DataBinderBehaviour<engine::Shared<GarageGridItemModel>> {
 public:
  // ---- the car
  Row<DCar> CarData() const { return mCarData; }
  engine::Shared<::UserCarData> UserCarData() const { return mUserCarData; }  // null if the player doesn't have it
  bool IsInGarage() const { return IsOwned() || IsLoaned(); }
  bool IsOwned() const { return ownership == Ownership::Owned; }
  bool IsLoaned() const { return ownership == Ownership::Lent; }    // an event or a race lends the car to the player
  bool IsLocked() const { return ownership == Ownership::Locked; }  // the player hasn't reached the level required for the car

  // ---- the card
  engine::Ref<engine::RectTransform> RectTransform() const { return &engine::RectOf(*object); }
  void ShowAsRecommended(bool to) { m_RecommendedBadge->SetActive(to); }
  void RefreshView();  // has to be called when the car's level, damage, cards or look may have changed
  engine::Callback<engine::Ref<GarageGridItemView>> OnClickHandler;

  void AtCreation() override;
  void AtEnable() override { RefreshView(); }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Shared<GarageGridItemModel> model) override;
  void OnUnbinding(engine::Shared<GarageGridItemModel>) override;

 private:
  enum class Ownership { Owned, Lent, None, Locked };  // None: the player lacks the car, but could get it
  static Ownership OwnershipOf(const GarageGridItemModel& model, const engine::Shared<::UserCarData>& userCar);
  bool CanUpgradeCar() const;
  void OnClicked() { OnClickHandler(this); }
  void UpdateInfoView();  // names, badges, and how to get the car
  void UpdateState();     // what can or has to be done with the car
  void ReloadThumbnail();

  // ---- set by the template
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
