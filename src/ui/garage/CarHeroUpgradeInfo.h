#pragma once
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"

// What a hero car adds to the player's other cars: "Increases all cars up to 12.5% power". For the reveal of a new car and for
// offers; hidden for other cars.
class CarHeroUpgradeInfo : public engine::RectPart {
 public:
  void Initialize(Row<DCar> car);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> carsLabel;
  engine::Ref<engine::TextLabel> categoryLabel;
  engine::Ref<engine::TextLabel> percentageLabel;
};

// A short text in the garage about a hero car's bonus for other cars: "Upgrades power on muscle cars".
class CarHeroInfo : public engine::Component {
 public:
  void Bind(Row<DCar> car);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> m_BuffDescriptionText;
};
