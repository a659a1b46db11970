#pragma once
#include "data/store/DCase.h"
#include "engine/interface/Pointer.h"
#include "meta/events/EventInfo.h"
#include "ui/framework/UIPopupBase.h"

class KovraButton;

namespace UI::Popups {

class CaseInfoItem;

// What an event can win, and for what: a chapter of a series its case, a challenge those of its board. A tap on one tells what is
// in it. No moment of the game opens it; --demo popups:case does.
class CaseInfoPopup : public UIPopupBase, public engine::PointerDown {
 public:
  static engine::Ref<CaseInfoPopup> ShowCaseInfoPopup(engine::Shared<EventInfo> event, ClosedCallback closed);
  void AtPointerDown(engine::PointerEvent&) override;
  void AtCreation() override;
  void AtDestruction() override;
  void OnPopupClosed() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Show(const EventInfo& event);
  void ShowBoard(const EventInfo& event);
  void ShowCase(Row<DCase> of);
  void ShowContent(Row<DCase> of, engine::Vector3 at);
  void OnCaseClick() { ShowContent(prize, caseImage->rect.Position()); }
  void OnItemClick(engine::Ref<CaseInfoItem> item);
  Row<DCase> prize;  // the first
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<engine::TextLabel> caseName, requirement, condition;
  engine::Ref<CaseInfoItem> caseInfoPrefab;
  engine::Ref<KovraButton> caseButton, closeButton;
};

}  // namespace UI::Popups
