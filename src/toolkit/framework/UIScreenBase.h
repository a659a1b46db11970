#pragma once
#include <any>
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/UIScreenType.h"

// Base of every full screen. The screen manager creates it from its template, opens and closes it, and gives it back the
// tag that it left in the history. It says whether it has the header, and answers the back key while it is open.
class UIScreenBase : public engine::Component {
 public:
  ENUM_IN_CLASS(ScreenState, Open, Closed)

  UIScreenType ScreenType() const { return screenType; }
  ScreenState State() const { return state; }
  bool ShowsHeader() const { return showHeader; }
  engine::Ref<engine::CanvasGroup> canvasGroup;  // may be absent
  engine::Ref<engine::RectTransform> rectTransform;

  void Init();  // right after it was made: fills its parent
  engine::Routine SetScreenState(ScreenState newState, std::any historyTag);
  void ForceOpenScreen();
  void ForceCloseScreen();
  void SetCanvasGroupAlpha(float alpha);

  virtual void HandleBackButton();
  virtual void HandleNextButton();
  virtual std::any GetHistoryTag() { return {}; }        // what it needs to come back as it was
  virtual void ParseHistoryTag(const std::any&) {}       // a frame after it has opened
  virtual std::string ActivePart() const { return ""; }  // the name of what it shows now, when it has several parts
  virtual bool TakesKeys() const { return false; }       // arrows and Return mean something else now: they drive
  virtual engine::Routine WaitUntilRead();               // for as long as somebody needs for what it shows
  virtual engine::Routine OnScreenOpen();                // the manager waits for it
  virtual engine::Routine OnScreenClose();

  void AtCreation() override;
  void EachFrame() override;  // the back key
  void Declare(engine::Declaration& d) override;

 protected:
  UIScreenType screenType = UIScreenType::None;
  bool showHeader = true;

 private:
  ScreenState state = ScreenState::Open;
};
