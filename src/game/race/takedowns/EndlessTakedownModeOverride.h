#pragma once
#include "engine/core/Scene.h"
#include "game/data/sheets/gameplay/EndlessTakedown.h"

// Stands in a scene whose endless takedown run is to be tuned by another row.
class EndlessTakedownModeOverride : public engine::Component {
 public:
  Row<DEndlessTakedown> Mode() const { return m_Mode; }
  void SetMode(Row<DEndlessTakedown> to) { m_Mode = to; }
  void Declare(engine::Declaration& d) override;

 private:
  Row<DEndlessTakedown> m_Mode = Data_Gameplay::EndlessTakedown().Default();
};
