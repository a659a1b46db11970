#include "game/audio/CivilianSirenAudio.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/session/GameEvents.h"

namespace KovraAudio {

REGISTER(CivilianSirenAudio);
static Row<DAudio> Siren() { return Data_Audio::sounds().CarSiren(); }

void CivilianSirenAudio::AtFirstFrame() { GameEvents::EngineHUDEventTriggered.Add<&CivilianSirenAudio::OnHUDEvent>(this); }
void CivilianSirenAudio::AtDestruction() { GameEvents::EngineHUDEventTriggered.Remove<&CivilianSirenAudio::OnHUDEvent>(this); }

void CivilianSirenAudio::AtEnable() {
  if (Siren()->IsPlaying(object)) return;
  Siren()->SetVolume(.5f, object);
  Siren()->Play(object);
}
void CivilianSirenAudio::AtDisable() { StopSiren(); }
void CivilianSirenAudio::StopSiren() {
  if (Siren()->IsPlaying(object)) Siren()->Stop(object);
}

void CivilianSirenAudio::OnHUDEvent(const EngineHUDEvent& event) {
  if (event.eventType == HUD_EVENT_TYPE::wonLevel || event.eventType == HUD_EVENT_TYPE::lostLevel) StopSiren();
}

}  // namespace KovraAudio
