#include "ui/versus/RaceListVersusPanel.h"
#include "engine/animation/Sequence.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/versus/LeagueChange.h"

using namespace engine;

namespace UI::Home {

REGISTER(RaceListVersusPanel);

// The only versus mode that players can choose.
static Row<DVersus> Mode() { return Data_Gameplay::Versus().Versus_4p(); }

void RaceListVersusPanel::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Scroller);
  FIELD(m_Pagination);
  FIELD(m_UnlockRevealElements);
  FIELD(itemTemplate);
}

void RaceListVersusPanel::AtCreation() {
  UIScreenManager::LanguageChanged.Add<&RaceListVersusPanel::RefreshCards>(this);
  Storage::User().OnSessionStarted.Add<&RaceListVersusPanel::OnProfileUpdated>(this);
}

int RaceListVersusPanel::PlayersLeague() {
  const auto info = Mode()->GetInfo();
  return info ? Mode()->ReturnLeagueNumber(int(info->Score())) : 0;
}

void RaceListVersusPanel::Initialize() {
  const auto info = Mode()->GetInfo();
  const int focusedLeague = info ? LeagueChange(*Mode(), *info).AnimatedLeague() : 0;
  if (m_Scroller->GetData().empty()) {
    m_Scroller->onFocusedItemChanged = To<&RaceListVersusPanel::OnFocusChanged>(this);
    m_Pagination->Initialize(int(Mode()->leagues.size()));
    m_Scroller->ManualStart();  // creates the cards
    FitItems();
    m_Scroller->SetData(Mode()->leagues);
  } else m_Scroller->ForceRefreshData();
  m_Pagination->SetCurrentLeague(PlayersLeague());
  m_Pagination->SetIndex(focusedLeague);
  m_Scroller->InstantFocusOnItem(focusedLeague);
  if (const auto card = GetCurrentVersusLeagueItem()) card->PlayChange();
}

// Updates the cards, since a race result that has only now reached the server may have changed the player's league.
void RaceListVersusPanel::OnProfileUpdated() {
  const auto card = GetCurrentVersusLeagueItem();
  // This button is on the card of the player's league; after a change of league, on that of the previous league until the animation
  // ends.
  const bool wasPlayersLeague = card && card->RaceButton()->object->IsActive();
  RefreshCards();
  m_Pagination->SetCurrentLeague(PlayersLeague());
  if (wasPlayersLeague && !card->IsPlayingChange()) ScrollToCurrentLeague();
}

// Jumps to the player's league without an animation.
void RaceListVersusPanel::ScrollToCurrentLeagueWithInt() {
  const auto card = GetCurrentVersusLeagueItem();
  if (!card || !card->IsPlayingChange()) m_Scroller->InstantFocusOnItem(PlayersLeague());
}

// Makes each card as wide as the panel.
void RaceListVersusPanel::FitItems() {
  itemTemplate->rect.SetWidth(rect.Width());
  for (auto& item : m_Scroller->Items()) item->rect.SetWidth(rect.Width());
}
void RaceListVersusPanel::AtResized() {
  if (!m_Scroller || m_Scroller->GetData().empty()) return;
  const int focused = m_Scroller->CurrentIndex();
  FitItems();
  m_Scroller->InstantFocusOnItem(focused);
}

// Scales the card in, then reveals its buttons. Swiping is blocked until the animation ends.
void RaceListVersusPanel::PlayUnlockReveal() {
  const auto card = GetCurrentVersusLeagueItem();
  if (!card) return;
  m_Scroller->BlockAllScrolling(true);
  m_UnlockRevealElements->object->SetActive(true);
  const Ref<Sequence> sequence = Sequence::Create();
  rect.SetLocalScale(.8f);
  sequence->Append(Tween::Scale(&rect, 1, .5f)->SetEase(Ease::OutBack));
  for (const Ref<KovraButton>& button : {card->RaceButton(), card->LeaderboardButton()}) {
    button->object->SetActive(false);
    sequence->AppendCallback(To(button.Get(), [button] {
      button->object->SetActive(true);
      button->PlayRevealAnimation();
    }));
    sequence->AppendInterval(.15f);
  }
  sequence->SetUnscaled()->OnComplete(To<&RaceListVersusPanel::OnRevealUnlockAnimationComplete>(this));
  revealTween = sequence;
  Data_Audio::sounds().UIModeUnlocked()->Play();
}

void RaceListVersusPanel::OnRevealUnlockAnimationComplete() {
  Kill(std::exchange(revealTween, nullptr));
  m_Scroller->BlockAllScrolling(false);
  m_UnlockRevealElements->object->SetActive(false);
  rect.SetLocalScale(1.f);
}

}  // namespace UI::Home
