#include "ui/versus/RaceListVersusPanel.h"
#include "data/sheets/audio/sounds.h"
#include "data/sheets/gameplay/Versus.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "meta/versus/VersusInfo.h"

using namespace engine;

namespace UI::Home {

REGISTER(RaceListVersusPanel);

void RaceListVersusPanel::Declare(Declaration& d) { Component::Declare(d); FIELD(item); }

void RaceListVersusPanel::PlayUnlockReveal() {
  rect.SetLocalScale(.8f);
  Tween::Scale(&rect, 1, .5f)->SetEase(Ease::OutBack)->SetUnscaled();
  item->RaceButton()->PlayRevealAnimation();
  Data_Audio::sounds().UIModeUnlocked()->Play();
}

void RaceListVersusPanel::Initialize() {
  const Row<DVersus> mode = Data_Gameplay::Versus().Versus_4p();
  const auto info = mode->GetInfo();
  item->SetModel({mode, mode->leagues.at(size_t(info ? mode->ReturnLeagueNumber(int(info->Score())) : 0))});
}

}  // namespace UI::Home
