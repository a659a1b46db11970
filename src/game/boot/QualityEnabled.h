#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Scene.h"
#include "game/boot/DQuality.h"

namespace Kovra {

// Activates its object only from a minimum quality on. The qualities are families of rows: High includes High_75p and High_50p.
class QualityEnabled : public engine::Component {
 public:
  ENUM_IN_CLASS(Quality, All, Low, Medium, High, Ultra)  // ascending; the names are those of the rows
  void SetMinQuality(Quality to) { m_MinQuality = to; }  // applies from the next check on
  void SetActiveFromQualityImmediately();                // for the player's current quality
  void UpdateForQuality(engine::Row<DQuality> row);      // for this quality
  void AtCreation() override;
  void AtFirstFrame() override { SetActiveFromQualityImmediately(); }
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  Quality m_MinQuality = Quality::All;
};

}  // namespace Kovra
