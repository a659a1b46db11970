#pragma once
#include <vector>
#include "engine/interface/Graphics.h"

namespace UI::Home {

// The pagination dot of a league: blue if completed, grey if locked, and a badge with a number for the player's current league. The
// dot of the visible card is larger.
class RaceListVersusPaginationDot : public engine::RectPart {
 public:
  // Completed: below the player's league. League: the player's league. Locked: above it.
  ENUM_IN_CLASS(State, Completed, League, Locked)
  void Initialize(int league, float lineWidth);  // league: from 0; lineWidth: 0 for no line
  void SetState(State to);
  void Highlight(bool to);
  void Declare(engine::Declaration& d) override;

 private:
  void ShowColors();
  State state = State::Locked;
  bool isHighlighted = false;
  engine::Ref<engine::Image> line;
  engine::Ref<engine::Image> commonBackground;
  engine::Ref<engine::Image> leagueBackground;
  engine::Ref<engine::RectTransform> container;
  engine::Ref<engine::RectTransform> leagueContainer;
  engine::Ref<engine::TextLabel> leagueLabel;
};

// One dot for each league, below the cards.
class RaceListVersusPagination : public engine::RectPart {
 public:
  void Initialize(int leagues);
  void SetIndex(int visibleLeague);
  void SetCurrentLeague(int playersLeague);
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnOrientationChanged(bool) { RepositionDots(); }
  void RepositionDots();
  void RefreshItems();
  float spacing = 20;     // units; gap in portrait
  float spacingLand = 5;  // units; gap in landscape
  int visibleLeague = 0;  // index of the card in view
  int playersLeague = 0;  // index
  engine::Ref<engine::RectTransform> container;
  engine::Ref<RaceListVersusPaginationDot> dotPrefab;
  std::vector<engine::Ref<RaceListVersusPaginationDot>> items;
};

}  // namespace UI::Home
