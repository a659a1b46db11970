#include "game/race/cinematics/CinematicCutscene.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"

using engine::Ref;

namespace KovraEngine {

REGISTER(CinematicCutscene);

engine::Static<engine::Event<cinematicOverlayRequestType>> CinematicCutscene::CinematicOverlayRequest;
engine::Static<engine::Event<float>> CinematicCutscene::CloseCinematicOverlays;

void CinematicCutscene::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(shotList);
  OPTIONAL(skipToShot);
  FIELD(skipAllowIndex);
  OPTIONAL(knownFromShot);
  FIELD(disableLevelAndCarsWhileActive);
  CALL(cutSceneDone);
  CALL(sendOverlayRequest);

  // ---- not used by the game yet
  FIELD(GlobalCarSpeed);
  FIELD(followonState);
  FIELD(hideMainCameraDuringPlayback);
}

// ---- start and end

void CinematicCutscene::Play(PlayOptions options) {
  if (shotList.empty()) {
    engine::LogError("### Cinematic sequence has no shots in list", this);
    return cutSceneDone();  // otherwise the race would never begin
  }
  const std::optional<size_t> firstShotOfRepeat = IndexOf(knownFromShot);
  if (options.isRepeated && firstShotOfRepeat) _shotIndex = *firstShotOfRepeat;
  for (size_t i = 0; i < shotList.size(); ++i) {
    shotList[i]->SetParent(this);
    shotList[i]->object->SetActive(i == _shotIndex);
  }
  _isPlaying = true;
  shotList[_shotIndex]->Play();
}

// Shows the road and the cars again, which GameEngine::HideGameplay has hidden.
static void ShowGameplay(const GameEngine& race) {
  if (race.Level() && race.Level()->trackManager) race.Level()->trackManager->object->SetActive(true);
  if (race.CarManager()) race.CarManager()->object->SetActive(true);
}

void CinematicCutscene::cutSceneDone() {
  _isPlaying = false;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && disableLevelAndCarsWhileActive) ShowGameplay(*race);  // before CinematicDone, which starts the race's intro
  CinematicDone(followonState);
  CloseCinematicOverlays(0);
}

// ---- from shot to shot
//
// A shot ends when its animation calls Cut, or when the player skips it. CutShot then starts the next shot. Each shot but the first
// is started twice: PlayShot starts it while the previous shot is still visible, to prepare its first picture. One or two frames
// later, SwapShots hides the previous shot and restarts the new shot.

void CinematicCutscene::PlayNextShot() {
  if (_shotIndex + 1 >= shotList.size()) return cutSceneDone();
  PlayShot(_shotIndex + 1);
}

void CinematicCutscene::PlayShot(size_t index) {
  // If the player skips a shot before it is visible, the previous shot still has to be replaced.
  if (!_exitingShot) _exitingShot = shotList[_shotIndex];
  _shotIndex = index;
  _cutFrameDelayBuffer = 0;
  _pendingShot = shotList.at(index);
  _pendingShot->Play();  // also switches on the shot's further objects, which need a frame until they are visible
}

void CinematicCutscene::EachFrame() {
  SkipOnInput();
  SwapShots();
}

void CinematicCutscene::SwapShots() {
  if (!_exitingShot || !_pendingShot) return;
  constexpr int framesUntilReady = 2;  // the frame in which the shot was started may count as the first
  ++_cutFrameDelayBuffer;
  if (_cutFrameDelayBuffer < framesUntilReady) return;
  const Ref<CinematicShot> previous = std::exchange(_exitingShot, nullptr);
  const Ref<CinematicShot> next = std::exchange(_pendingShot, nullptr);
  if (!next->hasNoPicture) previous->object->SetActive(false);
  next->object->SetActive(true);
  next->Play();
}

// ---- skipping

// Stops the sounds of the game's opening, which don't end by themselves. Other cutscenes don't have them.
static void StopSoundsOfOpening() {
  auto& sounds = Data_Audio::sounds();
  const Row<DAudio> all[] = {sounds.TutorialIntroBoost(), sounds.TutorialTruckBurst(), sounds.TutorialDistantRefineryExplosion(),
      sounds.TutorialDrivepastBeforeExplosion(), sounds.TutorialChallengerEngine()};
  for (const Row<DAudio>& sound : all) sound->Stop();
}

void CinematicCutscene::SkipOnInput() {
  if (!_isPlaying || !engine::Input::IsAnyPressed()) return;
  if (int(_shotIndex) < skipAllowIndex || !CanSkip()) return;
  StopSoundsOfOpening();
  shotList[_shotIndex]->CutShot({.skipped = true});  // calls Skip
}

bool CinematicCutscene::CanSkip() const {
  const std::optional<size_t> target = IndexOf(skipToShot);
  return target && _shotIndex < *target;
}

void CinematicCutscene::Skip() {
  if (CanSkip()) PlayShot(*IndexOf(skipToShot));
  else PlayNextShot();
}

void CinematicCutscene::AtDisable() { StopSoundsOfOpening(); }

// ---- the list of shots

std::optional<size_t> CinematicCutscene::IndexOf(const Ref<CinematicShot>& shot) const {
  const auto found = std::ranges::find(shotList, shot);
  if (!shot || found == shotList.end()) return {};
  return size_t(found - shotList.begin());
}

bool CinematicCutscene::IsCurrent(const CinematicShot& shot) const {
  return _shotIndex < shotList.size() && shotList[_shotIndex].Get() == &shot;
}

}  // namespace KovraEngine
