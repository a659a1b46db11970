#pragma once
#include "engine/core/Scene.h"
#include "game/data/sheets/gameplay/EndlessTakedown.h"

// The settings with which the race tester (src/tools/tester/) starts an endless takedown race. The tester's profile names a
// template that has this component.
class EndlessTakedownModeOverride : public engine::Component {
 public:
  Row<DEndlessTakedown> Mode() const { return m_Mode; }
  void SetMode(Row<DEndlessTakedown> to) { m_Mode = to; }
  void Declare(engine::Declaration& d) override;

 private:
  Row<DEndlessTakedown> m_Mode = Data_Gameplay::EndlessTakedown().Default();
};
