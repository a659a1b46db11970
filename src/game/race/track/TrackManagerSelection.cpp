#include "core/DzTools.h"
#include "core/QuonLog.h"
#include "game/race/track/TrackManager.h"

using engine::Ref;

namespace KovraEngine {

static constexpr int choicesBeforeRepeating = 9;

// ---- seeds. Each random choice uses the next one, so that a track is reproducible regardless of other random numbers drawn in
// between.

void TrackManager::SetSeed(int seed) {
  usesSeed = seed >= 0;
  if (usesSeed) {
    masterSeed = seed;
    trackSeedIndex = 0;
  }
}
int TrackManager::PieceSeed() { return DzTools::SetPieceSeed(masterSeed, trackSeedIndex++); }

template <class T> const T& TrackManager::Draw(const std::vector<T>& list) {
  return usesSeed ? DzTools::getRandomElementFromList(list, PieceSeed()) : DzTools::getRandomElementFromList(list);
}

// ---- the next piece

std::string TrackManager::FirstPiece() {
  trackSeedIndex = 0;
  return StartingPieceIDList.empty() ? "" : Draw(StartingPieceIDList);
}

const TrackPiece::Ids& TrackManager::FollowersOfLast() const {
  static const std::vector<NODE_ID> noStory{NODE_ID::NONE};
  Ref<LevelController> level = object->Get<LevelController>(engine::Reach::Above, true);
  const bool hasStory = level && !level->story_designID().empty();
  return LastTrackPiece()->GetFollowOnPieces(hasStory ? level->story_designID() : noStory, 0, true);
}

std::string TrackManager::getNextTrackpieceTemplateID() {
  if (!GameEngine::InstanceOrDefault()) return "";
  if (!overridePieceList.empty()) return DzTools::getRandomElementFromList(overridePieceList);
  if (!overrideTrackPieces.empty()) return overrideTrackPieces[nextPieceIndexOverride++ % overrideTrackPieces.size()];
  if (usesSeed) RandomNorv::InitState(PieceSeed());
  if (LastTrackPiece()->CanConectToBiomeTransition) {
    const int count = _numPiecesOnCurrentBiome;
    const bool shallSwitch = (count > minPiecesToSwitchZones && RandomNorv::Value() > .5f) || count > maxPiecesToSwitchZones;
    if (shallSwitch && availableBiomes.size() >= 2) {
      const std::string transition = switchBiomeViaTransitionTemplate(LastTrackPiece(), BIOME::NA);
      if (!transition.empty()) {
        _numPiecesOnCurrentBiome = 0;
        return transition;
      }
      engine::LogInfo("no transition piece was found");
    }
  }
  const std::string choice = ChooseFollower();
  for (auto& [id, age] : _repetitionTracker) ++age;
  ++_numPiecesOnCurrentBiome;
  return choice;
}

std::string TrackManager::ChooseFollower() {
  TrackPiece::Ids candidates = FollowersOfLast();
  if (!avoidedPieces.empty())
    std::erase_if(candidates, [this](const std::string& id) { return id.find(avoidedPieces) != id.npos; });
  if (candidates.empty()) {
    engine::LogError(LastTrackPiece()->object->name + " supplies no followers: no more pieces can be added");
    return "";
  }
  auto isRecent = [&](const std::string& id) {
    auto found = _repetitionTracker.find(id);
    return id == _lastTrackPieceTemplateName || (found != _repetitionTracker.end() && found->second <= choicesBeforeRepeating);
  };
  for (size_t i = 0; i < candidates.size() && candidates.size() > 1;) {
    if (isRecent(candidates[i])) candidates.erase(candidates.begin() + ptrdiff_t(i));
    else ++i;
  }
  if (candidates.size() == 1) _repetitionTracker.clear();
  const std::string choice = Draw(candidates);
  _repetitionTracker[choice] = 0;
  QuonLog::Log("The road goes on with " + choice, QuonLog::Importance::Development);
  return choice;
}

// ---- transitions to another environment

std::string TrackManager::switchBiomeViaTransitionTemplate(Piece fromPiece, BIOME newBiome) {
  const std::string here(engine::EnumNames<BIOME>::Of(_currentBiome));
  if (availableBiomes.size() < 2) {
    engine::LogWarning("fewer than 2 biomes are available");
    return "";
  }
  auto leads = [&](const TransitionReference& way, BIOME to) { return way.coreBiome == _currentBiome && way.outroBiome == to; };
  if (newBiome == BIOME::NA) {
    std::vector<BIOME> viable;
    for (BIOME biome : availableBiomes)
      if (biome != _currentBiome && std::ranges::any_of(TransitionRefs, [&](auto& way) { return leads(way, biome); }))
        viable.push_back(biome);
    if (viable.empty())
      engine::LogError(
          "> (" + here + ") ### biome transition failed() > there are no viable choices to get outa here. - current: " + here);
    else newBiome = Draw(viable);
  }
  std::vector<std::string> names;
  const bool isPrevented = fromPiece && fromPiece->coreBiome == _currentBiome && fromPiece->preventBiomeTransition;
  for (const TransitionReference& way : TransitionRefs)
    if (newBiome != BIOME::NA && !isPrevented && leads(way, newBiome)) names.push_back(way.transitionName);
  const std::string chosen = names.empty() ? "" : Draw(names);
  if (chosen.empty()) engine::LogWarning("the chosen biome remains NA; current: " + here);
  else _currentBiome = newBiome;
  return chosen;
}

}  // namespace KovraEngine
