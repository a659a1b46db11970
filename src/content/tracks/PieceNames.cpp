#include "content/tracks/PieceNames.h"
#include <algorithm>
#include <optional>
#include <stdexcept>
#include "engine/core/Split.h"

namespace content {

using Role = PieceRecipe::Role;

// Pieces that each area has only once. Their names end with these words.
struct UniquePiece {
  Role role;
  std::string_view word;
};
static constexpr UniquePiece uniquePieces[] = {
    {Role::Start, "start"},
    {Role::Start, "tutorialStraight"},  // another name for the start, used by src/tools/tester/
    {Role::StartRow, "startRow"},
    {Role::Preroll, "xPreroll"},
    {Role::Postroll, "xPostroll"},
    {Role::Airstrip, "airstrip"},
};

// ---- writing names

static std::string Prefix(Area area) { return std::string("trackPiece_") + InfoOf(area).region + "_" + InfoOf(area).code + "_"; }

static std::string NameOfUnique(Area area, Role role) {
  return Prefix(area) + std::string(std::ranges::find(uniquePieces, role, &UniquePiece::role)->word);
}

std::string StartPieceOf(Area area, StartGrid grid) {
  return NameOfUnique(area, grid == StartGrid::Rows ? Role::StartRow : Role::Start);
}
std::string PrerollOf(Area area) { return NameOfUnique(area, Role::Preroll); }
std::string PostrollOf(Area area) { return NameOfUnique(area, Role::Postroll); }
std::string AirstripOf(Area area) { return NameOfUnique(area, Role::Airstrip); }

std::string PieceName(Area area, Shape shape, int variant) {
  const char letter = char('A' + variant - 1);
  return Prefix(area) + NameOf(shape) + "_" + letter;
}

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
      for (int variant = 1; variant <= VariantsOf(shape); ++variant) names.push_back(PieceName(info.area, shape, variant));
    }
  }
  return names;
}

// ---- reading names

static std::optional<Shape> FindShape(const std::string& name) {
  for (int i = 0; i < int(Shape::Count); ++i)
    if (name == NameOf(Shape(i))) return Shape(i);
  return std::nullopt;
}

PieceRecipe ReadPieceName(const std::string& name) {
  const std::invalid_argument unknownPiece("unknown track piece: " + name);
  const std::vector<std::string> words = engine::Split(name, '_');
  if (words.size() < 4) throw unknownPiece;

  if (words[1] == "transition") {  // "trackPiece_transition_LA_RVR_DTN"
    const AreaInfo* const from = FindArea(words[2], words[3]);
    const AreaInfo* const to = FindArea(words[2], words.back());
    if (!from || !to || words.size() != 5) throw unknownPiece;
    return {.role = Role::Transition, .area = from->area, .nextArea = to->area};
  }

  const AreaInfo* const info = FindArea(words[1], words[2]);
  if (!info) throw unknownPiece;
  const Area area = info->area;

  // "trackPiece_LA_RVR_start", or with a further word before the last one: "trackPiece_LA_FWY_banked_xPreroll"
  const auto* const unique = std::ranges::find(uniquePieces, words.back(), &UniquePiece::word);
  if (unique != std::end(uniquePieces)) return {.role = unique->role, .area = area, .nextArea = area};

  // "trackPiece_LA_RVR_bendLeft_B"
  const std::optional<Shape> shape = FindShape(words[3]);
  const std::string& letter = words.back();
  if (!shape || !CanBeIn(area, *shape) || words.size() != 5 || letter.size() != 1) throw unknownPiece;
  const int variant = letter[0] - 'A' + 1;
  if (variant < 1 || variant > VariantsOf(*shape)) throw unknownPiece;
  return {.area = area, .nextArea = area, .shape = *shape, .variant = uint32_t(variant)};
}

}  // namespace content
