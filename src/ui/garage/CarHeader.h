#pragma once
#include "game/profile/UserCarData.h"
#include "ui/garage/PerformanceIndexInfo.h"

class KovraButton;
namespace engine {
class Animator;
}

// The name plate of one car: maker, model, rarity, class and index. The index tells more when it is touched.
class CarHeader : public engine::RectPart {
 public:
  // Without userCarData the player doesn't have it: then it is shown at that level.
  void Bind(Row<DCar> carData, engine::Shared<UserCarData> userCarData, int level = 0);
  engine::Ref<PerformanceIndexInfo> PiInfo() const { return m_TierInfo; }
  void UpdateTierTooltip();  // after an upgrade
  void TransitionIn();
  void PlayLevelUpAnimation(int newLevel);
  void PlayLevelPlateReveal();
  void StopLevelUpAnimation();

  void Declare(engine::Declaration& d) override;

 private:
  void UpdateRarityAndTypeBadges();
  void UpdateNamePlateText();
  void UpdateTierPlate();
  void FadeInLogo(float delay);
  engine::Ref<engine::Animator> Animator() const;

  engine::Ref<engine::TextLabel> m_ManufacturerText, m_ModelText, m_RarityText, m_TypeText;
  engine::Ref<engine::Image> m_ManufacturerLogo, m_RarityBadge, m_TypeIcon;
  engine::Ref<PerformanceIndexInfo> m_TierInfo;  // it and its button may be absent
  engine::Ref<KovraButton> m_TierInfoButton;
  float LogoFadeInDuration = .5f;  // s

  Row<DCar> mCarData;
  engine::Shared<UserCarData> mUserCarData;
  int mLevel = 0;  // of a car that isn't the player's
};
