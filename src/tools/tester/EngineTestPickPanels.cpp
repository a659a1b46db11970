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
bool EngineTestCarPanel::Matches(const Row<DCar>& car, const std::string& text) const {
  return SearchUtil::StringContains(GetElementId(car), text) || SearchUtil::StringContains(car->Name(), text) ||
      (car->manufacturer && SearchUtil::StringContains(car->manufacturer->id, text));
}

bool EngineTestCarPanel::HasImage(const DCar& car) { return car.inGame && car.rarity != eRarity::None; }

void EngineTestCarPanel::DrawElement(const Row<DCar>& car) {
  if (HasImage(*car)) {
    DrawImage(*car, GetElementHeight(car));
    ImGui::SameLine();
  }
  ImGui::TextUnformatted(WithoutTags(car->Name()).c_str());
}

// Captures one car per frame. A texture of a single pixel marks a car that can't be captured, so that it isn't tried again.
void EngineTestCarPanel::DrawImage(const DCar& car, float height) {
  engine::Owned<engine::Texture>& image = images[car.id];
  if (!image && canCaptureImage) {
    canCaptureImage = false;
    image = Vehicles::VehicleThumbnails::CaptureFavouriteThumb(*car.GetDefaultDescriptor(), /*size=*/128);
    if (!image) image = engine::Texture::Create(1, 1);
  }
  const bool hasImage = image && image->Width() > 1;
  if (!hasImage) return ImGui::Dummy(ImVec2(height, height));
  const float width = height * float(image->Width()) / float(image->Height());
  // Textures begin at the bottom, windows at the top, so the picture is flipped.
  const ImVec2 textureTopLeft(0, 1), textureBottomRight(1, 0);
  ImGui::Image(image.get(), ImVec2(width, height), textureTopLeft, textureBottomRight);
}

// ---- races

void EngineTestRacePanel::Fill() {
  for (const DRaceUtil::RaceGroup& group : DRaceUtil::GetTestableRaces()) {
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

static DLevel::eEnvironment EnvironmentOf(const std::string& piece) {
  if (piece.starts_with("trackPiece_LA")) return DLevel::eEnvironment::LosAngeles;
  if (piece.starts_with("trackPiece_SI")) return DLevel::eEnvironment::Siberia;
  return DLevel::eEnvironment::None;
}

void EngineTestTrackPanel::Fill() {
  const auto add = [&](const std::string& piece) {
    AddElement(std::string(engine::EnumNames<DLevel::eEnvironment>::Of(EnvironmentOf(piece))), piece);
  };
  add(EngineTestProfile::DEFAULT_TRACK_PIECE);
  for (const std::string& piece : content::AllPieceNames()) add(piece);
}

std::string& EngineTestTrackPanel::GetCurrent() {
  EngineTestProfile::Level& level = Profile().level;
  if (!pieceIndex) return level.trackPieceTemplate;
  // Another profile, with fewer pieces, may have been loaded since the page was opened.
  if (level.pieces.size() <= *pieceIndex) level.pieces.resize(*pieceIndex + 1);
  return level.pieces[*pieceIndex];
}

// ---- rivals

void EngineTestRivalPanel::Fill() {
  for (Row<DOpponent> rival : Data_Gameplay::Opponent()) AddElement("Rivals", rival);
}
std::string EngineTestRivalPanel::GetElementId(const Row<DOpponent>& rival) const { return rival->id; }
SearchUtil::Results<Row<DOpponent>> EngineTestRivalPanel::GetFilteredElements(const std::string& text, size_t tab) {
  return SearchUtil::SearchInArray(tabs.at(tab), text,
      [](Row<DOpponent> rival, const std::string& query) { return rival->id.find(query) != std::string::npos; });
}
std::string& EngineTestRivalPanel::GetCurrent() {
  std::vector<std::string>& rivals = Profile().rivals.customTypes;
  // Another profile, with fewer rivals, may have been loaded since the page was opened.
  if (rivals.size() <= rivalIndex) rivals.resize(rivalIndex + 1);
  return rivals[rivalIndex];
}

}  // namespace KovraEngine
