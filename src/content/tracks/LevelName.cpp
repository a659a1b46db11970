#include "content/tracks/LevelName.h"
#include <algorithm>
#include <stdexcept>
#include "content/PathParts.h"
#include "content/tracks/AreaInfo.h"
#include "engine/core/Split.h"
#include "engine/storage/Resources.h"

namespace content {

bool LevelName::Has(std::string_view words) const {
  return std::ranges::any_of(engine::Split(words, ' '), [&](const std::string& word) { return HasWord(title, word); });
}

bool LevelName::HasReveal() const { return Has("rapidRampage docksIntoCity containerRun freeRace dockDrivethrough"); }

bool LevelName::IsEndless() const { return Has("Endless prefabTester bossTakedown takedownOnly") && !Has("Fixed"); }

// Returns the areas that a word of a level's name stands for: a single one for the code of an area, or all of the region. Returns
// none for a word of the title.
static std::vector<Area> AreasNamed(std::string_view region, std::string_view word) {
  const bool isWholeRegion = word == "ALL" || word == "MULTI";
  std::vector<Area> areas;
  for (const AreaInfo& info : Areas())
    if (info.region == region && (isWholeRegion || info.code == word)) areas.push_back(info.area);
  return areas;
}

LevelName ReadLevelName(const std::string& path) {
  const auto [id, options] = SplitAt(BaseName(path), '@');
  LevelName level{.id = id};
  if (!options.empty()) level.seconds = std::stoi(options);  // reads the digits, and ignores "care" after them
  level.isForCare = options.ends_with("care");

  // A name consists of "track", the region, and then areas and parts of the title in any order.
  const std::vector<std::string> words = engine::Split(id, '_');
  const std::invalid_argument unknownLevel("unknown level: " + id);
  if (words.size() < 2 || words[0] != "track") throw unknownLevel;
  level.region = words[1];
  for (size_t i = 2; i < words.size(); ++i) {
    const std::vector<Area> areas = AreasNamed(level.region, words[i]);
    level.areas.insert(level.areas.end(), areas.begin(), areas.end());
    if (areas.empty()) level.title += words[i];
  }
  if (level.areas.empty()) throw unknownLevel;

  // The names of these levels contain the code of the industry, although their titles and stories are about the quarry.
  if (level.title.starts_with("quarry")) level.areas = {Area::Quarry};
  return level;
}

}  // namespace content
