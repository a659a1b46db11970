#include "engine/animation/Tween.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "ui/events/LeaderboardPopup.h"

using namespace engine;

namespace UI::Popups {

void LeaderboardPopup::ShowBoard() {
  ClearBoard();
  const Board& board = SelectedBoard();
  if (board.drivers.empty()) ShowMessage(UICopy::General_LeaderboardEmpty()->copy());
  else HideMessage();

  const bool isRanked = board.player && board.player->Rank() > 0;
  yourLeaderboardEntry->object->SetActive(isRanked);
  if (isRanked) yourLeaderboardEntry->Setup(board.player, gameMode);
  cardContainer->SetHeight(cardHeight * float(board.drivers.size()));
  UpdateCards();
}

void LeaderboardPopup::ClearBoard() {
  Kill(std::exchange(delayedClear, nullptr));
  scrollPanel->StopMovement();
  cardContainer->SetAnchoredPosition({0, 0});
  yourLeaderboardEntry->object->SetActive(false);
  for (auto& card : cards) card->object->SetActive(false);
  firstRow.reset();
}

// ---- cards. Only the visible rows have one: cards that leave the list on one side are used again on the other.

void LeaderboardPopup::EachFrame() {
  UIPopupBase::EachFrame();
  if (SelectedBoard().isLoaded) UpdateCards();
}

void LeaderboardPopup::UpdateCards() {
  CreateCards();
  const int firstVisibleRow = int(std::floor(cardContainer->AnchoredPosition().y / cardHeight));
  const int newFirstRow = std::max(0, firstVisibleRow - 1);  // with one row in reserve for scrolling
  if (firstRow != newFirstRow) RearrangeCards(newFirstRow);
  PlacePlayerCard();
}

// Creates enough cards to fill the list on this screen. After a rotation, there may be too few.
void LeaderboardPopup::CreateCards() {
  constexpr size_t reserve = 3;  // for rows that are partly visible, and for scrolling
  const size_t requiredCount = size_t(std::ceil(scrollPanel->rect.Size().y / cardHeight)) + reserve;
  while (cards.size() < requiredCount) {
    cards.push_back(leaderboardEntryToClone->object->Copy(cardContainer->object)->Get<LeaderboardPopupEntry>());
    firstRow.reset();
  }
}

// Row i always has card i % cards.size(), so rows that stay visible keep their cards.
void LeaderboardPopup::RearrangeCards(int newFirstRow) {
  firstRow = newFirstRow;
  const auto& drivers = SelectedBoard().drivers;
  const size_t first = size_t(newFirstRow);
  for (size_t i = first; i < first + cards.size(); ++i) {
    const Ref<LeaderboardPopupEntry> card = cards[i % cards.size()];
    const bool hasDriver = i < drivers.size() && drivers[i];
    card->object->SetActive(hasDriver);
    if (!hasDriver) continue;
    card->rect.SetAnchoredPosition({0, -cardHeight * float(i)});
    card->Setup(drivers[i], gameMode);
  }
}

// Places the player's card on the player's row, or, if that row has scrolled out of view, at the nearest edge of the list.
void LeaderboardPopup::PlacePlayerCard() {
  const Driver player = SelectedBoard().player;
  if (!player) return;
  // Positions below the upper edge of the list are negative.
  const float rowY = cardContainer->AnchoredPosition().y - cardHeight * float(RowOf(*player));
  const float lowestY = std::min(cardHeight - scrollPanel->rect.Size().y, 0.f);
  yourLeaderboardEntry->rect.SetAnchoredPosition({0, Clamp(rowY, lowestY, 0.f)});
}

int LeaderboardPopup::RowOf(const OpponentLeaderboardData& player) {
  const auto& drivers = SelectedBoard().drivers;
  const auto isPlayer = [&](const Driver& driver) { return driver && driver->UserID() == player.UserID(); };
  const auto found = std::ranges::find_if(drivers, isPlayer);
  const bool isBeyondList = found == drivers.end();
  return isBeyondList ? player.Rank() - 1 : int(found - drivers.begin());
}

}  // namespace UI::Popups
