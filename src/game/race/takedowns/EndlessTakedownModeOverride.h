#pragma once
#include "engine/core/Scene.h"
#include "game/data/sheets/gameplay/EndlessTakedown.h"

// Settings of an endless takedown race, for templates of the race tester. Has no effect: races use DRace::endlessTakedownMode.
class EndlessTakedownModeOverride : public engine::Component {
 public:
  Row<DEndlessTakedown> Mode() const { return m_Mode; }
  void SetMode(Row<DEndlessTakedown> to) { m_Mode = to; }
  void Declare(engine::Declaration& d) override;

 private:
  Row<DEndlessTakedown> m_Mode = Data_Gameplay::EndlessTakedown().Default();
};
