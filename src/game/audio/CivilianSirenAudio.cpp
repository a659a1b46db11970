/*
 * Starts and stops a siren on this component's object. Two paths start it: enabling the component
 * once loading is over, and the engine's change to the state starting. A win or loss reported by
 * the HUD stops it, and so does disabling. StartSiren does nothing while the sound plays, so both
 * starting paths may meet without playing it twice.
 */
#include "game/audio/CivilianSirenAudio.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/session/GameEngine.h"

using engine::Ref;

namespace KovraAudio {

REGISTER(CivilianSirenAudio);

static Row<DAudio> Siren() { return Data_Audio::sounds().CarSiren(); }

void CivilianSirenAudio::AtFirstFrame() {
  GameEvents::EngineHUDEventTriggered.Add<&CivilianSirenAudio::OnHUDEvent>(this);
  GameEvents::EngineStateChanged.Add<&CivilianSirenAudio::OnEngineStateChanged>(this);
}

void CivilianSirenAudio::AtDestruction() {
  GameEvents::EngineHUDEventTriggered.Remove<&CivilianSirenAudio::OnHUDEvent>(this);
  GameEvents::EngineStateChanged.Remove<&CivilianSirenAudio::OnEngineStateChanged>(this);
}

void CivilianSirenAudio::AtEnable() {
  using enum ENGINESTATE;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const ENGINESTATE state = race ? race->EngineState() : running;  // without a race, such as in a demo, the siren always plays
  // Vehicles that appear after the race keep their sirens silent.
  const bool isOver = state == wonLevel || state == lostLevel || state == suspended;
  // A car enabled during loading stays silent here and gets its siren from OnEngineStateChanged.
  if (state == loading || isOver) return;
  StartSiren();
}

void CivilianSirenAudio::AtDisable() { StopSiren(); }

void CivilianSirenAudio::OnEngineStateChanged(const EngineStateEvent& event) {
  // The handlers stay registered until AtDestruction, not just until AtDisable, so this event also
  // arrives while the object is inactive.
  if (event.newState == ENGINESTATE::starting && object->IsActive()) StartSiren();
}

void CivilianSirenAudio::OnHUDEvent(const EngineHUDEvent& event) {
  if (event.eventType == HUD_EVENT_TYPE::wonLevel || event.eventType == HUD_EVENT_TYPE::lostLevel) StopSiren();
}

void CivilianSirenAudio::StartSiren() {
  constexpr float volume = .5f;
  if (Siren()->IsPlaying(object)) return;
  Siren()->SetVolume(volume, object);
  Siren()->Play(object);
}

void CivilianSirenAudio::StopSiren() {
  if (Siren()->IsPlaying(object)) Siren()->Stop(object);
}

}  // namespace KovraAudio
