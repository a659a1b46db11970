#pragma once
#include "engine/interface/Graphics.h"

class ChainEventProgressData;

// The row of one race in a chain event, with the player's score.
class ChainRaceEntry : public engine::RectPart {
 public:
  void Setup(int raceNumber, const ChainEventProgressData& progress);  // raceNumber: from 1
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::Image> background;
  engine::Ref<engine::TextLabel> raceIndexLabel;
  engine::Ref<engine::TextLabel> raceNameLabel;
  engine::Ref<engine::TextLabel> raceScoreLabel;
  engine::Ref<engine::TextLabel> racePBLabel;   // "PB": the personal best to beat, or by how much it has just been beaten
  engine::Ref<engine::SceneObject> racePBIcon;  // marks an improvement
};
