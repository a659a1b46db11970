#include "content/tracks/PieceNames.h"
#include <algorithm>
#include <stdexcept>
#include "engine/core/Split.h"

namespace content {

// ---- areas

std::span<const AreaInfo> Areas() {
  static constexpr AreaInfo all[]{
      {Area::River, "LA", "RVR", BIOME::LA_River},
      {Area::Docks, "LA", "DKS", BIOME::LA_docks},
      {Area::Downtown, "LA", "DTN", BIOME::LA_downtown},
      {Area::Freeway, "LA", "FWY", BIOME::LA_freeway},
      {Area::Industry, "LA", "IND", BIOME::LA_Industrial},
      {Area::Quarry, "LA", "QRY", BIOME::LA_Quarry},
      {Area::RaisedFreeway, "LA", "RFW", BIOME::LA_raised_freeway},
      {Area::Tunnel, "LA", "TUN", BIOME::LA_tunnel},
      {Area::Mountain, "SI", "MTN", BIOME::Siberia_Snow},
      {Area::Bunker, "SI", "BNK", BIOME::Siberia_Bunker},
      {Area::Cave, "SI", "CAV", BIOME::Siberia_holder1},
      {Area::Ice, "SI", "ICE", BIOME::Siberia_holder2},
  };
  static_assert(std::size(all) == size_t(Area::Count));
  return all;
}

const AreaInfo& InfoOf(Area area) { return *std::ranges::find(Areas(), area, &AreaInfo::area); }

const char* CodeOf(Area area) { return InfoOf(area).code; }

const AreaInfo* FindArea(std::string_view region, std::string_view code) {
  const auto info = std::ranges::find_if(Areas(), [&](const AreaInfo& each) { return region == each.region && code == each.code; });
  if (info != Areas().end()) return &*info;

  // Data sheets contain some names from Siberia with other codes.
  static constexpr std::pair<std::string_view, Area> siberianCodes[] = {
      {"DNH", Area::Mountain}, {"BAS", Area::Bunker}, {"TUN", Area::Ice}};
  if (region == "SI")
    for (const auto& [siberianCode, area] : siberianCodes)
      if (code == siberianCode) return &InfoOf(area);
  return nullptr;
}

Area AreaOf(BIOME biome) {
  const auto found = std::ranges::find(Areas(), biome, &AreaInfo::biome);
  return found == Areas().end() ? Area::River : found->area;  // some biomes have no area of their own
}

bool IsInSiberia(Area area) { return InfoOf(area).region == std::string_view("SI"); }

// ---- names of pieces

static std::string Prefix(Area area) { return std::string("trackPiece_") + InfoOf(area).region + "_" + InfoOf(area).code + "_"; }
std::string StartPieceOf(Area area, StartGrid grid) { return Prefix(area) + (grid == StartGrid::Rows ? "startRow" : "start"); }
std::string PrerollOf(Area area) { return Prefix(area) + "xPreroll"; }
std::string PostrollOf(Area area) { return Prefix(area) + "xPostroll"; }
std::string AirstripOf(Area area) { return Prefix(area) + "airstrip"; }
std::string PieceName(Area area, Shape shape, int letter) { return Prefix(area) + NameOf(shape) + "_" + char('A' + letter); }
std::string TransitionName(Area from, Area to) {
  return std::string("trackPiece_transition_") + InfoOf(from).region + "_" + InfoOf(from).code + "_" + InfoOf(to).code;
}

std::vector<std::string> AllPieceNames() {
  std::vector<std::string> names;
  for (const AreaInfo& info : Areas()) {
    names.push_back(StartPieceOf(info.area));
    for (int i = 0; i < int(Shape::Count); ++i) {
      const Shape shape = Shape(i);
      if (!CanBeIn(info.area, shape)) continue;
      for (int letter = 0; letter < VariantsOf(shape); ++letter) names.push_back(PieceName(info.area, shape, letter));
    }
  }
  return names;
}

static std::invalid_argument UnknownPiece(const std::string& name) { return std::invalid_argument("unknown track piece: " + name); }

PieceRecipe ReadPieceName(const std::string& name) {
  using enum PieceRecipe::Role;
  std::vector<std::string> words = engine::Split(name, '_');
  const bool isTransition = words.size() == 5 && words[1] == "transition";  // "trackPiece_transition_LA_RVR_DTN"
  if (isTransition) words.erase(words.begin() + 1);
  if (words.size() < 4) throw UnknownPiece(name);
  const AreaInfo* const area = FindArea(words[1], words[2]);
  const AreaInfo* const next = isTransition ? FindArea(words[1], words[3]) : area;
  if (!area || !next) throw UnknownPiece(name);
  if (isTransition) return {Transition, area->area, next->area};

  const std::string& kind = words[3];  // "trackPiece_LA_RVR_start"
  const auto special = [&](PieceRecipe::Role role) { return PieceRecipe{role, area->area, area->area}; };
  if (words.back() == "xPreroll") return special(Preroll);  // some names have a word before it: "trackPiece_LA_FWY_banked_xPreroll"
  if (words.back() == "xPostroll") return special(Postroll);
  if (kind == "startRow") return special(StartRow);
  if (kind == "start" || kind == "tutorialStraight") return special(Start);  // src/tools/tester/ starts with "tutorialStraight"
  if (kind == "airstrip") return special(Airstrip);

  // "trackPiece_LA_RVR_bendLeft_B"
  const bool hasVariant = words.size() == 5 && words[4].size() == 1;
  if (!hasVariant) throw UnknownPiece(name);
  const int letter = words[4][0] - 'A';
  for (int i = 0; i < int(Shape::Count); ++i) {
    const Shape shape = Shape(i);
    const bool exists = letter >= 0 && letter < VariantsOf(shape) && CanBeIn(area->area, shape);
    if (kind == NameOf(shape) && exists) return {Road, area->area, area->area, shape, /*variant=*/uint32_t(letter) + 1};
  }
  throw UnknownPiece(name);
}

}  // namespace content
