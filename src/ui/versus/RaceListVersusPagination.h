#pragma once
#include "engine/interface/Graphics.h"

namespace UI::Home {

// A league's dot: blue once it is done, grey while it is closed; the player's own is a badge with its number. The one in front
// is larger.
class RaceListVersusPaginationDot : public engine::RectPart {
 public:
  ENUM_IN_CLASS(State, Completed, League, Locked)
  void Initialize(int league, float lineWidth);  // from 0; 0: the last one has no line
  void SetState(State to);
  void Highlight(bool to);
  void Declare(engine::Declaration& d) override;

 private:
  void ShowColours();
  State state = State::Locked;
  bool isHighlighted = false;
  engine::Ref<engine::Image> line, commonBackground, leagueBackground;
  engine::Ref<engine::RectTransform> container, leagueContainer;
  engine::Ref<engine::TextLabel> leagueLabel;
};

// One dot for each league, below the cards.
class RaceListVersusPagination : public engine::RectPart {
 public:
  void Initialize(int leagues);
  void SetIndex(int to) {  // the card in front
    currentIndex = to;
    RefreshItems();
  }
  void SetCurrentLeague(int to) {
    currentLeague = to;
    RefreshItems();
  }
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnShapeChanged(bool) { RepositionDots(); }
  void RepositionDots();
  void RefreshItems();
  float spacing = 20, spacingLand = 5;  // units
  int currentIndex = 0, currentLeague = 0;
  engine::Ref<engine::RectTransform> container;
  engine::Ref<RaceListVersusPaginationDot> dotPrefab;
  std::vector<engine::Ref<RaceListVersusPaginationDot>> items;
};

}  // namespace UI::Home
