#include "core/DzTools.h"
#include "core/QuonLog.h"
#include "game/race/track/TrackManager.h"

using engine::Ref;

namespace KovraEngine {

// ---- seeds

void TrackManager::SetSeed(int seed) {
  usesSeed = seed >= 0;
  if (usesSeed) {
    masterSeed = seed;
    trackSeedIndex = 0;
  }
}

// Returns a different seed for each random choice. A track is therefore reproducible, even if other code draws random numbers in
// between.
int TrackManager::NextPieceSeed() { return DzTools::SetPieceSeed(masterSeed, trackSeedIndex++); }

template <class T> const T& TrackManager::ChooseRandom(const std::vector<T>& list) {
  return usesSeed ? DzTools::getRandomElementFromList(list, NextPieceSeed()) : DzTools::getRandomElementFromList(list);
}

// ---- the next piece

std::string TrackManager::ChooseFirstPiece() {
  trackSeedIndex = 0;
  return StartingPieceIDList.empty() ? "" : ChooseRandom(StartingPieceIDList);
}

const TrackPiece::Ids& TrackManager::FollowersOfLastPiece() const {
  const Ref<LevelController> level = object->Get<LevelController>(engine::Scope::Ancestors, engine::Inactive::Include);
  const bool hasStory = level && !level->story_designID().empty();
  const NODE_ID story = hasStory ? level->story_designID().front() : NODE_ID::NONE;
  return LastTrackPiece()->GetFollowOnPieces(story, {.useSafeDefault = true});
}

// Returns whether the biome changes now: by chance between the two limits, and always above the upper one. No level sets the limits
// yet; by default both are 5, so chance plays no part.
bool TrackManager::DrawBiomeSwitch() const {
  constexpr float switchChance = .5f;
  const bool maySwitch = _numPiecesOnCurrentBiome > minPiecesToSwitchZones;
  return (maySwitch && RandomNorv::Value() > switchChance) || _numPiecesOnCurrentBiome > maxPiecesToSwitchZones;
}

std::string TrackManager::getNextTrackpieceTemplateID() {
  if (!GameEngine::InstanceOrDefault()) return "";
  // For developers: pieces of overridePieceList are drawn at random, those of overrideTrackPieces follow in turn.
  if (!overridePieceList.empty()) return DzTools::getRandomElementFromList(overridePieceList);
  if (!overrideTrackPieces.empty()) return overrideTrackPieces[nextPieceIndexOverride++ % overrideTrackPieces.size()];

  if (usesSeed) RandomNorv::InitState(NextPieceSeed());  // makes the draw in DrawBiomeSwitch reproducible
  const bool switchesBiome = LastTrackPiece()->CanConectToBiomeTransition && DrawBiomeSwitch();
  if (switchesBiome && availableBiomes.size() >= 2) {
    const std::string transition = switchBiomeViaTransitionTemplate(LastTrackPiece(), BIOME::NA);
    if (!transition.empty()) {
      _numPiecesOnCurrentBiome = 0;
      return transition;
    }
    engine::LogInfo("no transition piece was found");
  }

  const std::string choice = ChooseNextPiece();
  for (auto& [id, age] : _repetitionTracker) ++age;
  ++_numPiecesOnCurrentBiome;
  return choice;
}

bool TrackManager::IsRecent(const std::string& id) const {
  constexpr int choicesBeforeRepeating = 9;
  const auto found = _repetitionTracker.find(id);
  return id == _lastTrackPieceTemplateName || (found != _repetitionTracker.end() && found->second <= choicesBeforeRepeating);
}

std::string TrackManager::ChooseNextPiece() {
  TrackPiece::Ids candidates = FollowersOfLastPiece();
  if (!avoidedPieces.empty())
    std::erase_if(candidates, [this](const std::string& id) { return id.find(avoidedPieces) != id.npos; });
  if (candidates.empty()) {
    engine::LogError(LastTrackPiece()->object->name + " has no following pieces, so the track can't be extended");
    return "";
  }
  // Removes recently used pieces, but leaves at least one.
  for (size_t i = 0; i < candidates.size() && candidates.size() > 1;) {
    if (IsRecent(candidates[i])) candidates.erase(candidates.begin() + ptrdiff_t(i));
    else ++i;
  }
  if (candidates.size() == 1) _repetitionTracker.clear();  // the history has become too strict, so the next choices are free again
  const std::string choice = ChooseRandom(candidates);
  _repetitionTracker[choice] = 0;
  QuonLog::Log("Next track piece: " + choice, QuonLog::Importance::Development);
  return choice;
}

// ---- transitions to another biome

// Chooses a biome to which a transition leads from the current one.
BIOME TrackManager::ChooseNextBiome() {
  const auto isReachable = [&](BIOME biome) {
    return std::ranges::any_of(TransitionRefs, [&](const TransitionReference& transition) {
      return transition.coreBiome == _currentBiome && transition.outroBiome == biome;
    });
  };
  std::vector<BIOME> candidates;
  for (BIOME biome : availableBiomes)
    if (biome != _currentBiome && isReachable(biome)) candidates.push_back(biome);
  if (!candidates.empty()) return ChooseRandom(candidates);
  const std::string currentBiomeName(engine::EnumNames<BIOME>::Of(_currentBiome));
  engine::LogError("> (" + currentBiomeName +
      ") ### biome transition failed() > there are no viable choices to get outa here. - current: " + currentBiomeName);
  return BIOME::NA;
}

// Switches to another biome, and returns the id of a piece that leads there. Returns "", and changes nothing, if there is none.
// newBiome: NA for any.
std::string TrackManager::switchBiomeViaTransitionTemplate(Piece fromPiece, BIOME newBiome) {
  if (availableBiomes.size() < 2) {
    engine::LogWarning("fewer than 2 biomes are available");
    return "";
  }
  if (newBiome == BIOME::NA) newBiome = ChooseNextBiome();
  const bool isPrevented = fromPiece && fromPiece->coreBiome == _currentBiome && fromPiece->preventBiomeTransition;
  std::vector<std::string> names;
  if (newBiome != BIOME::NA && !isPrevented)
    for (const TransitionReference& transition : TransitionRefs)
      if (transition.coreBiome == _currentBiome && transition.outroBiome == newBiome) names.push_back(transition.transitionName);
  const std::string chosen = names.empty() ? "" : ChooseRandom(names);
  if (chosen.empty()) {
    const std::string currentBiomeName(engine::EnumNames<BIOME>::Of(_currentBiome));
    engine::LogWarning("no transition to another biome found; current: " + currentBiomeName);
    return "";
  }
  _currentBiome = newBiome;
  return chosen;
}

}  // namespace KovraEngine
