#pragma once
#include "game/profile/UserCarData.h"
#include "ui/garage/PerformanceIndexInfo.h"

class KovraButton;
namespace engine {
class Animator;
}

// The name plate of a car: manufacturer, model, rarity, type and performance index. The index is called "tier" in names; a press on
// it shows a tooltip.
class CarHeader : public engine::RectPart {
 public:
  // Without userCarData the player doesn't own the car, which is then shown at the given level.
  void Bind(Row<DCar> carData, engine::Shared<UserCarData> userCarData, int level = 0);
  engine::Ref<PerformanceIndexInfo> PiInfo() const { return m_TierInfo; }
  void UpdateTierTooltip();  // has to be called after an upgrade; Bind calls it, too
  void TransitionIn();       // plays the animation with which the plate appears
  void PlayLevelUpAnimation();
  void StopLevelUpAnimation();

  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void PlayLevelPlateReveal();  // lets the performance index pop up

 private:
  void UpdateRarityAndTypeBadges();
  void UpdateNamePlateText();
  void UpdateTierPlate();
  void FadeInLogo(float delay = 0);  // s
  engine::Ref<engine::Animator> Animator() const;

  engine::Ref<engine::TextLabel> m_ManufacturerText;
  engine::Ref<engine::TextLabel> m_ModelText;
  engine::Ref<engine::TextLabel> m_RarityText;
  engine::Ref<engine::TextLabel> m_TypeText;
  engine::Ref<engine::Image> m_ManufacturerLogo;
  engine::Ref<engine::Image> m_RarityBadge;
  engine::Ref<engine::Image> m_TypeIcon;
  engine::Ref<PerformanceIndexInfo> m_TierInfo;  // optional, as is its button
  engine::Ref<KovraButton> m_TierInfoButton;
  float LogoFadeInDuration = .5f;  // s; set by the template

  Row<DCar> mCarData;
  engine::Shared<UserCarData> mUserCarData;
  int mLevel = 0;  // level shown for a car that the player doesn't own
};
