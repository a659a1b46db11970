#pragma once
#include "engine/core/Scene.h"
#include "game/data/sheets/gameplay/EndlessTakedown.h"

// Selects the settings of the endless takedown race in its scene.
class EndlessTakedownModeOverride : public engine::Component {
 public:
  Row<DEndlessTakedown> Mode() const { return m_Mode; }
  void SetMode(Row<DEndlessTakedown> to) { m_Mode = to; }
  void Declare(engine::Declaration& d) override;

 private:
  Row<DEndlessTakedown> m_Mode = Data_Gameplay::EndlessTakedown().Default();
};
