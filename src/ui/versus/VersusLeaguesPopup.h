#pragma once
#include <string>
#include <vector>
#include "engine/interface/Controls.h"
#include "game/race/modes/DVersus.h"
#include "toolkit/framework/UIPopupBase.h"

class KovraButton;
class VersusInfo;
class VersusTierIcon;

namespace UI::Popups {

// The reward for a finishing position in a league: points, a case, and the cards that the league's bonus adds to the case. In
// templates, these cards are called perks.
class VersusLeagueItemPrizeRow : public engine::RectPart {
 public:
  void Show(const DVersusLeague& league, int position, bool isLast);  // position: from 0; isLast: without a line below
  void OnCaseClick();
  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  Row<DCase> prize;  // may be null
  Row<DVersusBonus> bonus;
  engine::Ref<engine::RectTransform> divider;
  engine::Ref<engine::RectTransform> caseContainer;
  engine::Ref<engine::RectTransform> perksContainer;
  engine::Ref<engine::TextLabel> positionLabel;
  engine::Ref<engine::TextLabel> pointsLabel;
  engine::Ref<engine::TextLabel> perksLabel;
  engine::Ref<KovraButton> caseButton;
  engine::Ref<engine::RawImage> caseImage;
};

// A league in the list.
class VersusLeagueItem : public engine::RectPart {
 public:
  ENUM_IN_CLASS(State, Locked, Current, Completed)  // Locked: not reached yet
  void Show(const DVersus& versus, int index, State state);
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void FillPrizeTable(const DVersusLeague& league);  // adds a row for each finishing position
  void SetLeagueState(State state);
  std::string GetPointsRange(const DVersus& versus, int index) const;  // the points in this league, such as "800+"
  engine::Ref<engine::Texture> background;
  engine::Ref<VersusTierIcon> icon;
  engine::Ref<engine::RectTransform> prizeTable;
  engine::Ref<engine::RectTransform> sheenBorder;
  engine::Ref<VersusLeagueItemPrizeRow> prizeRowPrefab;
  // The contents of the card for each state of a league, of which only those for the present state are visible.
  engine::Ref<engine::SceneObject> currentLeagueElements;
  engine::Ref<engine::SceneObject> completedLeagueElements;
  engine::Ref<engine::SceneObject> lockedLeagueElements;
};

// All leagues of a versus mode. The list scrolls to the player's own.
class VersusLeaguesPopup : public UIPopupBase {
 public:
  static engine::Ref<VersusLeaguesPopup> Open(Row<DVersus> versus, const engine::Shared<VersusInfo>& info);
  void AtCreation() override;
  void OnPopupClosed() override;
  void Declare(engine::Declaration& d) override;

 private:
  void CreateItems(const DVersus& versus, int current);
  void DoInitialScroll(int current);  // scrolls to the player's league
  float ItemStep() const;             // units from the top of a league to that of the next one
  engine::Ref<engine::ScrollView> scrollRect;
  engine::Ref<engine::RectTransform> container;
  engine::Ref<VersusLeagueItem> listItemPrefab;
  engine::Ref<KovraButton> closeButton;
  std::vector<engine::Ref<VersusLeagueItem>> items;
  // Lengths in units, which the template can change.
  float listPaddingTop = 50;
  float listPaddingBottom = 50;
  float listItemSpacing = 40;
};

}  // namespace UI::Popups
