#include "core/DzTools.h"
#include "core/QuonLog.h"
#include "game/race/track/TrackManager.h"

using engine::Ref;

namespace KovraEngine {

// ---- seeds

void TrackManager::SetSeed(int seed) {
  usesSeed = seed >= 0;
  if (!usesSeed) return;
  masterSeed = seed;
  trackSeedIndex = 0;
}

// Returns a different seed for each random choice. A track is therefore reproducible, even if other code draws random numbers in
// between.
int TrackManager::NextPieceSeed() { return DzTools::SetPieceSeed(masterSeed, trackSeedIndex++); }

template <class T> const T& TrackManager::ChooseRandom(const std::vector<T>& list) {
  return usesSeed ? DzTools::getRandomElementFromList(list, NextPieceSeed()) : DzTools::getRandomElementFromList(list);
}

// ---- the first pieces

// Returns the ids of the first pieces of an endless track. Takedown races can begin with several copies of the start piece.
std::vector<std::string> TrackManager::ChooseOpeningPieces() {
  if (!InitialTrackSequenceForEndless.empty()) return std::exchange(InitialTrackSequenceForEndless, {});  // used only once
  trackSeedIndex = 0;
  const std::string startPiece = StartingPieceIDList.empty() ? "" : ChooseRandom(StartingPieceIDList);
  if (startPiece.empty()) {
    engine::LogError("Starting piece is null");
    return {};
  }
  const bool isTakedownMode = GameEngine::IsInstantiated() && GameEngine::Instance()->IsTakedownMode();
  const int count = isTakedownMode ? std::max(numInitialPiecesForTDEndless, 1) : 1;
  return std::vector(size_t(count), startPiece);
}

// ---- the next piece

// Returns the ids of the pieces that can follow the last one in this race.
const TrackPiece::Ids& TrackManager::FollowersOfLastPiece() const {
  const Ref<LevelController> level = Level();
  const bool hasStory = level && !level->story_designID().empty();
  return LastTrackPiece()->GetFollowOnPieces(hasStory ? level->story_designID().front() : NODE_ID::NONE);
}

bool TrackManager::CanContinue() const {
  return LastTrackPiece() && (!overrideTrackPieces.empty() || !FollowersOfLastPiece().empty());
}

std::string TrackManager::getNextTrackpieceTemplateID() {
  if (!GameEngine::InstanceOrDefault()) return "";
  // For the race tester: pieces of overridePieceList are drawn at random, those of overrideTrackPieces follow in turn.
  if (!overridePieceList.empty()) return DzTools::getRandomElementFromList(overridePieceList);
  if (!overrideTrackPieces.empty()) return overrideTrackPieces[nextPieceIndexOverride++ % overrideTrackPieces.size()];

  if (usesSeed) RandomNorv::InitState(NextPieceSeed());  // makes the draw in DrawBiomeSwitch reproducible
  const bool switchesBiome = LastTrackPiece()->CanConectToBiomeTransition && DrawBiomeSwitch();
  if (switchesBiome && availableBiomes.size() >= 2) {
    const std::string transition = switchBiomeViaTransitionTemplate();
    if (!transition.empty()) return transition;
    engine::LogInfo("no transition piece was found");
  }

  const std::string choice = ChooseNextPiece();
  for (auto& [id, age] : _repetitionTracker) ++age;
  ++_numPiecesOnCurrentBiome;
  return choice;
}

// Returns whether the biome changes now: by chance between the two limits, and always above the upper one. No level sets the limits
// yet; by default both are 5, so chance plays no part.
bool TrackManager::DrawBiomeSwitch() const {
  constexpr float switchChance = .5f;
  const bool maySwitch = _numPiecesOnCurrentBiome > minPiecesToSwitchZones;
  const bool mustSwitch = _numPiecesOnCurrentBiome > maxPiecesToSwitchZones;
  return (maySwitch && RandomNorv::Value() > switchChance) || mustSwitch;
}

std::string TrackManager::ChooseNextPiece() {
  TrackPiece::Ids candidates = FollowersOfLastPiece();
  if (!avoidedPieces.empty())
    std::erase_if(candidates, [this](const std::string& id) { return id.find(avoidedPieces) != id.npos; });
  if (candidates.empty()) {
    engine::LogError(LastTrackPiece()->object->name + " has no following pieces, so the track can't be extended");
    return "";
  }
  RemoveRecentPieces(candidates);
  if (candidates.size() == 1) _repetitionTracker.clear();  // the history has become too strict, so the next choices are free again

  const std::string choice = ChooseRandom(candidates);
  _repetitionTracker[choice] = 0;
  QuonLog::Log("Next track piece: " + choice, QuonLog::Importance::Development);
  return choice;
}

// Removes recently used pieces from the list. If all of them are recent, the last one remains.
void TrackManager::RemoveRecentPieces(TrackPiece::Ids& candidates) const {
  constexpr int choicesBeforeRepeating = 9;
  const auto isRecent = [this](const std::string& id) {
    const auto entry = _repetitionTracker.find(id);
    const bool wasChosenRecently = entry != _repetitionTracker.end() && entry->second <= choicesBeforeRepeating;
    return id == _lastTrackPieceTemplateName || wasChosenRecently;
  };
  const std::string last = candidates.back();
  std::erase_if(candidates, isRecent);
  if (candidates.empty()) candidates.push_back(last);
}

// ---- transitions to another biome

// Returns the ids of the pieces that lead from the current biome to this biome.
std::vector<std::string> TrackManager::TransitionsTo(BIOME biome) const {
  std::vector<std::string> ids;
  for (const TransitionReference& transition : TransitionRefs)
    if (transition.coreBiome == _currentBiome && transition.outroBiome == biome) ids.push_back(transition.transitionName);
  return ids;
}

// Returns a random biome to which a transition leads from the current one; NA if there is none.
BIOME TrackManager::ChooseNextBiome() {
  std::vector<BIOME> candidates;
  for (BIOME biome : availableBiomes)
    if (biome != _currentBiome && !TransitionsTo(biome).empty()) candidates.push_back(biome);
  if (!candidates.empty()) return ChooseRandom(candidates);

  const std::string currentBiomeName(engine::EnumNames<BIOME>::Of(_currentBiome));
  engine::LogError("> (" + currentBiomeName +
      ") ### biome transition failed() > there are no viable choices to get outa here. - current: " + currentBiomeName);
  return BIOME::NA;
}

// Switches to another biome, and returns the id of a piece that leads there. Returns "", and changes nothing, if there is none.
std::string TrackManager::switchBiomeViaTransitionTemplate() {
  if (availableBiomes.size() < 2) {
    engine::LogWarning("fewer than 2 biomes are available");
    return "";
  }
  const TrackPiece& last = *LastTrackPiece();
  const bool isPrevented = last.coreBiome == _currentBiome && last.preventBiomeTransition;
  const BIOME newBiome = ChooseNextBiome();
  const bool isPossible = newBiome != BIOME::NA && !isPrevented;
  const std::string chosen = isPossible ? ChooseRandom(TransitionsTo(newBiome)) : "";
  if (chosen.empty()) {
    const std::string currentBiomeName(engine::EnumNames<BIOME>::Of(_currentBiome));
    engine::LogWarning("no transition to another biome found; current: " + currentBiomeName);
    return "";
  }
  _currentBiome = newBiome;
  _numPiecesOnCurrentBiome = 0;
  return chosen;
}

// ---- tracks of ten random pieces

// Returns the id of one of the last piece's followers, or sometimes of a piece that leads to another biome.
std::string TrackManager::ChooseNextPieceOfRandomTrack() {
  constexpr float transitionChance = .25f;
  const TrackPiece& last = *LastTrackPiece();
  _currentBiome = last.outroBiome != BIOME::NA ? last.outroBiome : last.coreBiome;
  if (RandomNorv::Value() < transitionChance && !TransitionRefs.empty()) {
    const std::string transition = switchBiomeViaTransitionTemplate();
    if (!transition.empty()) return transition;
  }
  constexpr NODE_ID story = NODE_ID::D;  // whatever the race's story is, so that a seed always gives the same track
  const TrackPiece::Ids& followers = last.GetFollowOnPieces(story);
  return followers.empty() ? "" : DzTools::getRandomElementFromList(followers);
}

}  // namespace KovraEngine
