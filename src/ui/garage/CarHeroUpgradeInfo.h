#pragma once
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"

// Hero cars, which are known from films, add power to the player's other cars. Two classes show that, and are hidden for all cars
// without such a bonus:
//   CarHeroUpgradeInfo   in reveals and offers, large: "Increases all cars up to 12.5% power"
//   CarHeroInfo          in the garage, one line without a number: "Upgrades power on muscle cars"

class CarHeroUpgradeInfo : public engine::RectPart {
 public:
  void Initialize(Row<DCar> car);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> carsLabel;        // "Increases all cars"
  engine::Ref<engine::TextLabel> categoryLabel;    // "power"
  engine::Ref<engine::TextLabel> percentageLabel;  // "12.5%"
};

class CarHeroInfo : public engine::Component {
 public:
  void Bind(Row<DCar> car);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> m_BuffDescriptionText;
};
