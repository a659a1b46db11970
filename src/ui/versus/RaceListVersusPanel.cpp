#include "ui/versus/RaceListVersusPanel.h"
#include "data/sheets/audio/sounds.h"
#include "data/sheets/gameplay/Versus.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "meta/versus/VersusInfo.h"
#include "ui/framework/UIScreenManager.h"

using namespace engine;

namespace UI::Home {

REGISTER(RaceListVersusPanel);

static Row<DVersus> Mode() { return Data_Gameplay::Versus().Versus_4p(); }

void RaceListVersusPanel::Declare(Declaration& d) { Component::Declare(d); FIELD(m_Scroller); FIELD(m_Pagination); FIELD(itemTemplate); }

void RaceListVersusPanel::AtCreation() { UIScreenManager::LanguageChanged.Add<&RaceListVersusPanel::OnLanguageChanged>(this); }
void RaceListVersusPanel::AtDestruction() { UIScreenManager::LanguageChanged.Remove<&RaceListVersusPanel::OnLanguageChanged>(this); }

int RaceListVersusPanel::CurrentLeague() {
  const auto info = Mode()->GetInfo();
  return info ? Mode()->ReturnLeagueNumber(int(info->Score())) : 0;
}

void RaceListVersusPanel::Initialize() {
  if (m_Scroller->GetData().empty()) {
    m_Scroller->onFocusedItemChanged = To<&RaceListVersusPanel::OnFocusChanged>(this);
    m_Pagination->SetPageCount(int(Mode()->leagues.size()));
    m_Scroller->ManualStart();
    FitItems();
    m_Scroller->SetData(Mode()->leagues);
  } else m_Scroller->ForceRefreshData();
  ScrollToCurrentLeagueWithInt();
}

// A card is as wide as the panel.
void RaceListVersusPanel::FitItems() {
  itemTemplate->rect.SetSize(0, rect.Width());
  for (auto& item : m_Scroller->Items()) item->rect.SetSize(0, rect.Width());
}
void RaceListVersusPanel::AtResized() {
  if (!m_Scroller || m_Scroller->GetData().empty()) return;
  const int focused = m_Scroller->CurrentIndex();
  FitItems();
  m_Scroller->InstantFocusOnItem(focused);
}

void RaceListVersusPanel::PlayUnlockReveal() {
  rect.SetLocalScale(.8f);
  Tween::Scale(&rect, 1, .5f)->SetEase(Ease::OutBack)->SetUnscaled();
  GetCurrentVersusLeagueItem()->RaceButton()->PlayRevealAnimation();
  Data_Audio::sounds().UIModeUnlocked()->Play();
}

}  // namespace UI::Home
