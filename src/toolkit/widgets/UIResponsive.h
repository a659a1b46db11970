#pragma once
#include "engine/interface/Canvas.h"

// Widgets that change their layout when the device is rotated, while they are enabled. Templates do most of that by themselves,
// with a key for each shape of the screen; these classes are for properties that code changes, too.
class UIResponsiveListener : public engine::RectPart {
 public:
  virtual void TriggerResponse(bool isPortrait) = 0;  // applies the layout of that orientation
  void AtEnable() override;
  void AtDisable() override;

 private:
  void Follow(bool isRotated);
};

// ---- groups

// The layout of a group in one orientation.
struct UIResponsiveGroup {
  engine::Vector4 padding{0};  // left, top, right, bottom
  float spacing = 0;
  engine::Point align{0, 1};
  bool enabled = true, stretch = true;
  bool isHorizontal = false;  // for a group that changes its direction
  void Declare(engine::Declaration& d);
  void ApplyTo(engine::LayoutGroup& group) const;
};

// Changes the layout of the group on the same object.
class UIResponsiveLayout : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 protected:
  UIResponsiveGroup portrait, landscape;
};
class UIResponsiveVerticalLayout : public UIResponsiveLayout {};
class UIResponsiveHorizontalLayout : public UIResponsiveLayout {
 public:
  void SetLandscapeSpacing(float spacing) { landscape.spacing = spacing; }  // takes effect at the next rotation
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  bool enabledTabletSpacing = false;
  float tabletSpacing = 20;  // in landscape, on a screen that is nearly square
};
class UIResponsiveLayoutSwap : public UIResponsiveLayout {  // a row that becomes a column
 public:
  void TriggerResponse(bool isPortrait) override;
};
// Changes the size and the spacing of a grid's cells.
class UIChangeGridCells : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Vector2 portraitCellSize{100}, landscapeCellSize{100};
  float portraitSpacing = 0, landscapeSpacing = 0;
};
class VersusLoadingHorizontalLayoutSwap : public UIResponsiveListener {  // depends on the screen's aspect ratio only
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Vector4 normalResolutionOffset{0}, tabletResolutionOffset{0}, widescreenResolutionOffset{0};
  float normalResolutionSpacing = 0, tabletResolutionSpacing = 0, widescreenResolutionSpacing = 0;
};

// ---- single objects

// Shows different objects in each orientation.
class UIResponsiveObjectActive : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  std::vector<engine::Ref<engine::SceneObject>> portObjects, landObjects;
};
// Moves the object to a different parent in each orientation.
class UIResponsiveParentChange : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::SceneObject> portraitParent, landscapeParent;
  bool portraitSetAsFirstSibling = false, landscapeSetAsFirstSibling = false;
};
class UIResponsiveRawImage : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Vector4 portraitRect{0, 0, 1, 1}, landScapeRect{0, 0, 1, 1};  // part of the texture: x, y, width, height
};
class UIResponsiveText : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Point portraitAlignment{0, 1}, landscapeAlignment{0, 1};
  float maxTextSizePortrait = 32, maxTextSizeLandscape = 32;
};
class UIForceChildrenToSamePos : public engine::Component {  // moves all children to the position of one of them
 public:
  void AtEnable() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::RectTransform> target;
};
class UIScrollerDirectionToggle : public UIResponsiveListener {  // a scroll view that scrolls along the longer side of the screen
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  bool resetPositionOnChange = false;
};
class AvatarIconSize : public UIResponsiveListener {  // changes the cell size of a grid
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::GridLayout> buttons;
  float portrait = 200, landscape = 300;  // units
};
class UISetVersusPosition : public engine::Component {  // keeps a list at its height, whatever moves it
 public:
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::RectTransform> scroller;
  float portY = 0, landY = 0;  // units
};
// Determines for each orientation whether the canvas is drawn separately, in an order of its own.
class UICanvasSortingOverrideToggle : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  bool OverrideSortingInPortrait = true, OverrideSortingInLandscape = false;
};

// ---- trees: the root element updates its own layout, then that of all elements below it, from top to bottom

class UIResponsiveElement : public engine::RectPart {
 public:
  void UpdateResponsiveLayoutImmediately();
  void UpdateResponsiveLayoutIfRequired() {
    if (mDirty) UpdateResponsiveLayoutImmediately();
  }
  void UpdateLayoutOrMarkAsDirty();
  bool IsResponsiveLayoutDirty() const { return mDirty; }
  engine::Ref<UIResponsiveElement> RootResponsiveElement();
  bool IsRootResponsiveElement() { return RootResponsiveElement() == engine::Ref(this); }

  void AtCreation() override;
  void AtEnable() override { UpdateResponsiveLayoutIfRequired(); }
  void AtDisable() override { mDirty = true; }
  void AtDestruction() override;
  void AtParentChanged() override {
    mRootElement = nullptr;
    UpdateLayoutOrMarkAsDirty();
  }

 protected:
  virtual void OnResponsiveLayout() = 0;

 private:
  void Follow(bool isRotated);
  bool mDirty = false;
  engine::Ref<UIResponsiveElement> mRootElement;
};

class UIResponsiveActive : public UIResponsiveElement {  // shows different objects in each orientation
 public:
  void UpdateImmediately() { OnResponsiveLayout(); }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnResponsiveLayout() override;

 private:
  std::vector<engine::Ref<engine::SceneObject>> m_Portrait, m_Landscape;
};

// Changes position, rotation and scale. Values that aren't given stay unchanged.
class UIResponsiveRectTransform : public UIResponsiveElement {
 public:
  struct OrientationSettings {
    std::optional<engine::Placement> rectTransform;
    std::optional<engine::Vector3> rotation, scale;  // degrees
    bool enabled = true;
    void Declare(engine::Declaration& d);
    void CopyTo(engine::RectTransform& rect) const;
  };
  const OrientationSettings& GetPortraitOrientation() const { return m_Portrait; }
  const OrientationSettings& GetLandscapeOrientation() const { return m_Landscape; }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnResponsiveLayout() override;

 private:
  const OrientationSettings& CurrentSettings() const;
  bool m_UseTabletTransforms = false, m_useIphoneXTransforms = false;
  OrientationSettings m_Portrait, m_Landscape, m_PortraitTablet, m_LandscapeTablet, m_LandscapeIphoneX;
};

// The same for objects without a rectangle.
class UIResponsiveTransform : public UIResponsiveElement {
 public:
  struct OrientationSettings {
    bool initialStateSet = false;  // false: there are no values for that orientation
    engine::Vector3 position{0}, rotation{0}, scale{1};
    void Declare(engine::Declaration& d);
    void CopyTo(engine::Transform& transform, bool includePosition, bool includeRotation, bool includeScale) const;
    void CopyFrom(const engine::Transform& transform);
  };
  void Declare(engine::Declaration& d) override;

 protected:
  void OnResponsiveLayout() override;

 private:
  bool m_Position = true, m_Rotation = true, m_Scale = true;  // which of them it changes
  OrientationSettings m_Portrait, m_Landscape;
};

class UIResponsiveSizeConstraint : public UIResponsiveElement {  // keeps the size between limits
 public:
  struct OrientationSettings {
    bool enabled = true;
    std::optional<float> minWidth, minHeight, maxWidth, maxHeight;  // units; the maximum takes precedence
    engine::Vector2 minOffset{0}, maxOffset{0};  // of the lower left and the upper right corner, from the anchors
    void Declare(engine::Declaration& d);
  };
  void Declare(engine::Declaration& d) override;

 protected:
  void OnResponsiveLayout() override;

 private:
  void SetOffsets(const OrientationSettings& settings);
  OrientationSettings m_Portrait, m_Landscape;
};

// Sets how many units a canvas has in each orientation.
class UICanvasController : public engine::Component {
 public:
  struct OrientationSettings {
    float ScalerMatchWidthOrHeight = 1;  // side that determines the scale: 0 width, 1 height
    engine::Vector2 ScalerReferenceResolution{1080, 1920};
    void Declare(engine::Declaration& d);
  };
  void UpdateCanvas();
  void AtCreation() override;
  void AtFirstFrame() override { UpdateCanvas(); }
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Follow(bool) { UpdateCanvas(); }
  OrientationSettings m_PortraitSettings, m_LandscapeSettings{1, {1920, 1080}};
};
