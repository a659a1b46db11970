#pragma once
#include "tools/tester/EngineTestPanel.h"

namespace KovraEngine {

// The first page: a foldable section for each module of the profile, and what is done with all of it.
class EngineTestSetupPanel : public EngineTestPanel {
 public:
  static constexpr const char* SAVE_ID = "TrackTesterProfile";  // the stored setting
  using EngineTestPanel::EngineTestPanel;
  void Draw() override;

  static std::string CurrentSave();  // "" when there is none
  static void Save(const EngineTestProfile& profile);
  static void Load(EngineTestProfile& profile);  // keeps what the text leaves out; all of it when it can't be read

 private:
  void DrawSections();
  void DrawLevel(EngineTestProfile::Level& level);
  void DrawPlayer(EngineTestProfile::Player& player);
  void DrawGameplay(EngineTestProfile::Gameplay& gameplay, bool hasRaceId);
  void DrawRivals(EngineTestProfile::Rivals& rivals);
  void DrawSheets();
  void DrawFooter();
  std::string document;  // whose sheets are fetched
};

}  // namespace KovraEngine
