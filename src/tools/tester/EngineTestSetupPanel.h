#pragma once
#include <optional>
#include <string>
#include "tools/tester/EngineTestPanel.h"

namespace KovraEngine {

// The first page of the track tester's window: a section for each module of the profile, and buttons to play, save and load it.
// Also reloads data sheets.
class EngineTestSetupPanel : public EngineTestPanel {
 public:
  using EngineTestPanel::EngineTestPanel;
  void Draw() override;

  // ---- the saved profile
  static constexpr const char* SAVE_ID = "TrackTesterProfile";  // its key in the settings
  static std::string CurrentSave();                             // "" if there is none
  static void Save(const EngineTestProfile& profile);
  // Loads the saved profile. Values that it doesn't contain stay unchanged, and so do all if it can't be read.
  static void Load(EngineTestProfile& profile);

 private:
  void DrawSections();
  void DrawSheets();  // reloads data sheets while the game runs
  void DrawFooter();  // the buttons

  // ---- sections. hasRaceId: one of the game's races is selected
  void DrawLevel(EngineTestProfile::Level& level, bool hasRaceId);
  void DrawRoad(EngineTestProfile::Level& level);
  void PickTrackPiece(std::optional<size_t> pieceIndex);  // opens the page; see EngineTestTrackPanel::pieceIndex
  void DrawPlayer(EngineTestProfile::Player& player);
  void DrawGameplay(EngineTestProfile::Gameplay& gameplay, bool hasRaceId);
  void DrawRivals(EngineTestProfile::Rivals& rivals, bool hasRaceId);

  std::string document;  // document whose sheets are reloaded
};

}  // namespace KovraEngine
