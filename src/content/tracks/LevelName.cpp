#include "content/tracks/LevelName.h"
#include <algorithm>
#include <stdexcept>
#include "content/PathParts.h"
#include "content/tracks/PieceNames.h"
#include "engine/core/Split.h"
#include "engine/storage/Resources.h"

namespace content {

bool LevelName::Has(std::string_view words) const {
  return std::ranges::any_of(engine::Split(words, ' '), [&](const std::string& word) { return title.find(word) != title.npos; });
}

// Both functions list levels by words in their titles.
bool LevelName::HasReveal() const { return Has("rapidRampage docksIntoCity containerRun freeRace dockDrivethrough"); }

bool LevelName::IsEndless() const { return Has("Endless prefabTester bossTakedown takedownOnly") && !Has("Fixed"); }

LevelName ReadLevelName(const std::string& path) {
  const auto [name, options] = SplitAt(BaseName(path), '@');
  LevelName level{.id = name};
  if (!options.empty()) level.seconds = std::stoi(options);  // reads the digits, and ignores "care" behind them
  level.isForCare = options.ends_with("care");

  // A name consists of "track", the region, and then areas and parts of the title in any order.
  const std::vector<std::string> words = engine::Split(name, '_');
  const auto unknownLevel = [&] { return std::invalid_argument("unknown level: " + name); };
  if (words.size() < 2 || words[0] != "track") throw unknownLevel();
  level.region = words[1];
  for (size_t i = 2; i < words.size(); ++i) {
    const bool isWholeRegion = words[i] == "ALL" || words[i] == "MULTI";
    if (const AreaInfo* area = FindArea(level.region, words[i])) {
      level.areas.push_back(area->area);
    } else if (isWholeRegion) {
      for (const AreaInfo& each : Areas())
        if (each.region == level.region) level.areas.push_back(each.area);
    } else {
      level.title += words[i];
    }
  }
  if (level.areas.empty()) throw unknownLevel();
  // The names of these levels contain the code of the industry, although their titles and stories are about the quarry.
  if (level.title.starts_with("quarry")) level.areas = {Area::Quarry};
  return level;
}

}  // namespace content
