#pragma once
#include "engine/interface/Pointer.h"
#include "game/meta/events/EventInfo.h"
#include "toolkit/framework/UIPopupBase.h"

class DCase;
class DPrize;
class KovraButton;

namespace UI::Popups {

// Shows the prize for one or several ranks of a leaderboard: a case, its name and the ranks.
class CaseInfoItem : public engine::RectPart {
 public:
  engine::Callback<engine::Ref<CaseInfoItem>> OnCaseClick;  // set by the popup that contains the item
  void SetData(Row<DPrize> prize);
  Row<DPrize> Prize() const { return prize; }
  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnClick() { OnCaseClick(this); }
  Row<DPrize> prize;
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<engine::TextLabel> caseName;
  engine::Ref<engine::TextLabel> rankRange;
};

// Base of CasePrizesPopup and CaseInfoPopup, which show cases that can be won. A tap on a case shows its contents, until the next
// touch.
class CasesToWinPopup : public UIPopupBase, public engine::PointerDown {
 public:
  void AtPointerDown(engine::PointerEvent&) override;
  void AtDestruction() override;
  void OnPopupClosed() override;
  void Declare(engine::Declaration& d) override;

 protected:
  // Adds an item for each prize of the player's leaderboard in a challenge. Returns the first prize, or null if there are none.
  Row<DPrize> AddPrizes(const EventInfo& event, size_t maxItems);
  void ShowContent(Row<DCase> dCase, engine::Vector3 position);  // shows the contents above this position, in world space

  engine::Ref<engine::RawImage> caseImage;   // large picture of the case that is the first prize
  engine::Ref<CaseInfoItem> caseInfoPrefab;  // copied for each prize
  engine::Ref<KovraButton> closeButton;      // the subclasses connect it

 private:
  void OnItemClick(engine::Ref<CaseInfoItem> item);
};

}  // namespace UI::Popups
