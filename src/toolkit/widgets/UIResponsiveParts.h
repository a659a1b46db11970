#pragma once
#include "engine/interface/Graphics.h"
#include "toolkit/widgets/UIResponsiveListener.h"

// Components that change or fix single parts of the interface. No template uses them yet.

// ---- changes when the device is rotated

// Moves the object to a different parent in each orientation.
class UIResponsiveParentChange : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::SceneObject> portraitParent;
  engine::Ref<engine::SceneObject> landscapeParent;
  // true: the object becomes the first child, which is drawn behind the others
  bool portraitSetAsFirstSibling = false;
  bool landscapeSetAsFirstSibling = false;
};

// Shows a different part of the texture in each orientation.
class UIResponsiveRawImage : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  // The part of the texture that is shown: x, y, width and height as shares, from the bottom left.
  engine::Vector4 portraitRect{0, 0, 1, 1};
  engine::Vector4 landScapeRect{0, 0, 1, 1};
};

// Changes the alignment and the size of a text in each orientation.
class UIResponsiveText : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Point portraitAlignment{0, 1};   // top left
  engine::Point landscapeAlignment{0, 1};  // top left
  // Font sizes in units. If the label shrinks to fit, these are the maximum sizes.
  float maxTextSizePortrait = 32;
  float maxTextSizeLandscape = 32;
};

// Determines for each orientation whether a nested canvas is drawn with its parent, or separately in its own sorting order.
class UICanvasSortingOverrideToggle : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  bool OverrideSortingInPortrait = true;
  bool OverrideSortingInLandscape = false;
};

// ---- fixed positions

// Moves all children to the position of one of them.
class UIForceChildrenToSamePos : public engine::Component {
 public:
  void AtEnable() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::RectTransform> target;  // the child whose position the others take
};

// Keeps the list of versus races at a fixed vertical position in each orientation, even if other code moves it.
class UISetVersusPosition : public engine::Component {
 public:
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::RectTransform> scroller;
  float portY = 0;  // units
  float landY = 0;  // units
};
