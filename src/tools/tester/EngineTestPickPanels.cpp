/*
 * Fills the selection lists from the game's data, and defines how their rows are identified,
 * searched and drawn. Each Fill sorts its elements into tabs by label: cars by type, races by
 * group, levels and track pieces by environment, while rivals share one tab. The base class stores
 * the id of a clicked row through GetCurrent, so both must refer to the same kind of value.
 */
#include "tools/tester/EngineTestPickPanels.h"
#include "content/tracks/PieceModel.h"
#include "game/data/races/DLevel.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/Level.h"
#include "game/data/sheets/gameplay/Opponent.h"
#include "game/vehicle/assembly/VehicleThumbnails.h"

namespace KovraEngine {

// Removes the tags for bold text and the like, which the names of cars may contain.
static std::string WithoutTags(const std::string& text) {
  std::string plain;
  // Drops everything from a < to the next >, so "<b>Civic</b>" becomes "Civic". A > outside a tag
  // is kept, while a < that is never closed drops the rest of the text.
  bool inTag = false;
  for (char c : text) {
    if (c == '<') inTag = true;
    else if (c == '>' && inTag) inTag = false;
    else if (!inTag) plain += c;
  }
  return plain;
}

// ---- cars

void EngineTestCarPanel::Fill() {
  for (Row<DCar> car : Data_Cars::car()) AddElement(std::string(engine::EnumNames<eCarType>::Of(car->carType)), car);
}
std::string EngineTestCarPanel::GetElementId(const Row<DCar>& car) const { return DCar::CarToPopupId(car); }

// A car is found by its id, its name or the id of its manufacturer, which may be null. The name is
// searched with its tags still in it.
bool EngineTestCarPanel::Matches(const Row<DCar>& car, const std::string& text) const {
  return SearchUtil::StringContains(GetElementId(car), text) || SearchUtil::StringContains(car->Name(), text) ||
      (car->manufacturer && SearchUtil::StringContains(car->manufacturer->id, text));
}

// GetElementHeight uses this too, so that only rows with a picture are made taller.
bool EngineTestCarPanel::HasImage(const DCar& car) { return car.inGame && car.rarity != eRarity::None; }

void EngineTestCarPanel::DrawElement(const Row<DCar>& car) {
  if (HasImage(*car)) {
    DrawImage(*car, GetElementHeight(car));
    ImGui::SameLine();
  }
  ImGui::TextUnformatted(WithoutTags(car->Name()).c_str());
}

void EngineTestCarPanel::DrawImage(const DCar& car, float height) {
  // At most one picture is captured per frame, since Draw sets the flag once. A null result is
  // stored as well, so that a failed capture isn't repeated in each frame.
  if (canCaptureImage && !images.contains(car.id)) {
    canCaptureImage = false;
    images[car.id] = Vehicles::VehicleThumbnails::CaptureFavouriteThumb(*car.GetDefaultDescriptor(), /*size=*/128);
  }
  const auto found = images.find(car.id);
  engine::Texture* const image = found == images.end() ? nullptr : found->second.get();
  // Keeps a square free, so that the name stays beside it while the picture is missing.
  if (!image) return ImGui::Dummy(ImVec2(height, height));
  // Keeps the proportions: a texture of 128 x 64 drawn 50 high becomes 100 wide.
  const float width = height * float(image->Width()) / float(image->Height());
  // The first row of a texture is the lowest one, but ImGui expects the topmost one. So the picture is flipped.
  const ImVec2 textureTopLeft(0, 1), textureBottomRight(1, 0);
  ImGui::Image(image, ImVec2(width, height), textureTopLeft, textureBottomRight);
}

// ---- races

void EngineTestRacePanel::Fill() {
  for (const DRaceUtil::RaceGroup& group : DRaceUtil::GetTestableRaces()) {
    // The key must equal the label passed to AddElement, since the tab bar looks up the tooltip by
    // the tab's label.
    tooltips[group.label] = group.tooltip;
    for (const Row<DRace>& race : group.races) {
      TestableRace element{race, {}};
      DRaceUtil::TryGetMissionsByRace(race, element.missions);  // may stay empty
      AddElement(group.label, std::move(element));
    }
  }
}

void EngineTestRacePanel::DrawElement(const TestableRace& element) {
  ImGui::TextUnformatted(element.race->id.c_str());
  // Draws one line per mission. GetElementHeight counts on this: a race with two missions takes
  // three lines.
  for (Row<DMission> mission : element.missions)
    ImGui::TextDisabled("    [%s] %s  (%s)",
        std::string(engine::EnumNames<DMission::eMissionType>::Of(mission->MissionType)).c_str(),
        engine::ToLower(mission->NameSplit()).c_str(), mission->id.c_str());
}

// ---- levels and track pieces

void EngineTestLevelPanel::Fill() {
  for (Row<DLevel> level : Data_Gameplay::Level())
    AddElement(std::string(engine::EnumNames<DLevel::eEnvironment>::Of(level->environment)), level);
}
std::string EngineTestLevelPanel::GetElementId(const Row<DLevel>& level) const { return level->id; }

// Only the start of the name decides. Pieces with any other prefix share the tab of None.
static DLevel::eEnvironment EnvironmentOf(const std::string& piece) {
  if (piece.starts_with("trackPiece_LA")) return DLevel::eEnvironment::LosAngeles;
  if (piece.starts_with("trackPiece_SI")) return DLevel::eEnvironment::Siberia;
  return DLevel::eEnvironment::None;
}

void EngineTestTrackPanel::Fill() {
  const auto add = [&](const std::string& piece) {
    AddElement(std::string(engine::EnumNames<DLevel::eEnvironment>::Of(EnvironmentOf(piece))), piece);
  };
  // Being added first, this piece also determines which environment gets the first tab.
  add(EngineTestProfile::DEFAULT_TRACK_PIECE);
  for (const std::string& piece : content::AllPieceNames()) add(piece);
}

std::string& EngineTestTrackPanel::GetCurrent() {
  EngineTestProfile::Level& level = Profile().level;
  // An index beyond the end of pieces makes at throw an exception, so the index must still be
  // valid while the page is drawn.
  return pieceIndex ? level.pieces.at(*pieceIndex) : level.trackPieceTemplate;
}

// ---- rivals

void EngineTestRivalPanel::Fill() {
  for (Row<DOpponent> rival : Data_Gameplay::Opponent()) AddElement("Rivals", rival);
}
std::string EngineTestRivalPanel::GetElementId(const Row<DOpponent>& rival) const { return rival->id; }

// Compares the id directly instead of calling Matches, so an override of Matches would have no
// effect on this page.
SearchUtil::Results<Row<DOpponent>> EngineTestRivalPanel::GetFilteredElements(const std::string& text, size_t tab) {
  return SearchUtil::SearchInArray(tabs.at(tab), text,
      [](Row<DOpponent> rival, const std::string& query) { return rival->id.find(query) != std::string::npos; });
}

}  // namespace KovraEngine
