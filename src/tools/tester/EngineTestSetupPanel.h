#pragma once
#include <string>
#include "tools/tester/EngineTestPanel.h"

namespace KovraEngine {

// The first page of the track tester's window: a section for each module of the profile, and buttons to play, save and load it.
// Also reloads data sheets.
class EngineTestSetupPanel : public EngineTestPanel {
 public:
  static constexpr const char* SAVE_ID = "TrackTesterProfile";  // key of the saved profile in the settings
  using EngineTestPanel::EngineTestPanel;
  void Draw() override;

  static std::string CurrentSave();  // "" if there is none
  static void Save(const EngineTestProfile& profile);
  // Loads the saved profile. Values that it doesn't contain stay unchanged, and so do all if it can't be read.
  static void Load(EngineTestProfile& profile);

 private:
  void DrawSections();
  void DrawLevel(EngineTestProfile::Level& level);
  void DrawRoad(EngineTestProfile::Level& level);
  void DrawPlayer(EngineTestProfile::Player& player);
  void DrawGameplay(EngineTestProfile::Gameplay& gameplay, bool hasRaceId);
  void DrawRivals(EngineTestProfile::Rivals& rivals);
  void DrawSheets();  // reloads data sheets while the game runs
  void DrawFooter();
  std::string document;  // document whose sheets are reloaded
};

}  // namespace KovraEngine
