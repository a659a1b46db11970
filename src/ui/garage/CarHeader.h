#pragma once
#include "game/profile/UserCarData.h"
#include "ui/garage/PerformanceIndexInfo.h"

class KovraButton;
namespace engine {
class Animator;
}

// The name plate of a car: manufacturer, model, rarity, type and performance index (called "tier" in names). A press on the index
// shows a tooltip.
class CarHeader : public engine::RectPart {
 public:
  // userCarData: null if the player doesn't own the car. Then the car is shown at this level, from 0.
  void Bind(Row<DCar> carData, engine::Shared<UserCarData> userCarData, int level);
  engine::Ref<PerformanceIndexInfo> PiInfo() const { return m_TierInfo; }
  void UpdateTierTooltip();  // has to be called after an upgrade

  void TransitionIn();  // plays the animation with which the plate appears
  void PlayLevelUpAnimation();
  void StopLevelUpAnimation();

  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void PlayLevelPlateReveal();  // lets the performance index pop up

 private:
  static constexpr float LogoFadeInDuration = .5f;  // s

  void UpdateRarityAndTypeBadges();
  void UpdateNamePlateText();
  void UpdateTierPlate();
  void UpdateLogo(bool isFirstCar);
  void FadeInLogo(float delay);  // s
  engine::Ref<engine::Animator> Animator() const;

  Row<DCar> mCarData;
  engine::Shared<UserCarData> mUserCarData;
  int mLevel = 0;  // level shown for a car that the player doesn't own

  // ---- set by the template
  engine::Ref<engine::TextLabel> m_ManufacturerText;
  engine::Ref<engine::TextLabel> m_ModelText;
  engine::Ref<engine::TextLabel> m_RarityText;
  engine::Ref<engine::TextLabel> m_TypeText;
  engine::Ref<engine::Image> m_ManufacturerLogo;
  engine::Ref<engine::Image> m_RarityBadge;
  engine::Ref<engine::Image> m_TypeIcon;
  engine::Ref<PerformanceIndexInfo> m_TierInfo;
  engine::Ref<KovraButton> m_TierInfoButton;  // has the tooltip
};
