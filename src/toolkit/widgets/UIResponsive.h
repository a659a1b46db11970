#pragma once
#include <optional>
#include <vector>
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
  bool enabled = true;
  bool stretch = true;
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
  UIResponsiveGroup portrait;
  UIResponsiveGroup landscape;
};
class UIResponsiveVerticalLayout : public UIResponsiveLayout {};
class UIResponsiveHorizontalLayout : public UIResponsiveLayout {
 public:
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetLandscapeSpacing(float spacing) { landscape.spacing = spacing; }  // takes effect at the next rotation

  // ---- not called by the game yet
  void TriggerResponse(bool isPortrait) override;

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
  engine::Vector2 portraitCellSize{100};
  engine::Vector2 landscapeCellSize{100};
  float portraitSpacing = 0;
  float landscapeSpacing = 0;
};
class VersusLoadingHorizontalLayoutSwap : public UIResponsiveListener {  // depends on the screen's aspect ratio only
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Vector4 normalResolutionOffset{0};
  engine::Vector4 tabletResolutionOffset{0};
  engine::Vector4 widescreenResolutionOffset{0};
  float normalResolutionSpacing = 0;
  float tabletResolutionSpacing = 0;
  float widescreenResolutionSpacing = 0;
};

// ---- single objects

// Shows different objects in each orientation.
class UIResponsiveObjectActive : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  std::vector<engine::Ref<engine::SceneObject>> portObjects;
  std::vector<engine::Ref<engine::SceneObject>> landObjects;
};
// Moves the object to a different parent in each orientation.
class UIResponsiveParentChange : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::SceneObject> portraitParent;
  engine::Ref<engine::SceneObject> landscapeParent;
  bool portraitSetAsFirstSibling = false;
  bool landscapeSetAsFirstSibling = false;
};
class UIResponsiveRawImage : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  // The part of the texture that is shown: x, y, width, height.
  engine::Vector4 portraitRect{0, 0, 1, 1};
  engine::Vector4 landScapeRect{0, 0, 1, 1};
};
class UIResponsiveText : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Point portraitAlignment{0, 1};
  engine::Point landscapeAlignment{0, 1};
  float maxTextSizePortrait = 32;
  float maxTextSizeLandscape = 32;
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
  float portrait = 200;   // units
  float landscape = 300;  // units
};
class UISetVersusPosition : public engine::Component {  // keeps a list at its height, whatever moves it
 public:
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::RectTransform> scroller;
  float portY = 0;  // units
  float landY = 0;  // units
};
// Determines for each orientation whether the canvas is drawn separately, in an order of its own.
class UICanvasSortingOverrideToggle : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  bool OverrideSortingInPortrait = true;
  bool OverrideSortingInLandscape = false;
};

// ---- trees: the root element updates its own layout, then that of all elements below it, from top to bottom

class UIResponsiveElement : public engine::RectPart {
 public:
  void UpdateResponsiveLayoutImmediately();
  void UpdateResponsiveLayoutIfRequired() {
    if (mDirty) UpdateResponsiveLayoutImmediately();
  }
  void UpdateLayoutOrMarkAsDirty();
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

  // ---- not called by the game yet
  bool IsResponsiveLayoutDirty() const { return mDirty; }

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
  std::vector<engine::Ref<engine::SceneObject>> m_Portrait;
  std::vector<engine::Ref<engine::SceneObject>> m_Landscape;
};

// Changes position, rotation and scale. Values that aren't given stay unchanged.
class UIResponsiveRectTransform : public UIResponsiveElement {
 public:
  struct OrientationSettings {
    std::optional<engine::Placement> rectTransform;
    std::optional<engine::Vector3> rotation;  // degrees
    std::optional<engine::Vector3> scale;
    bool enabled = true;
    void Declare(engine::Declaration& d);
    void CopyTo(engine::RectTransform& rect) const;
  };
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  const OrientationSettings& GetPortraitOrientation() const { return m_Portrait; }
  const OrientationSettings& GetLandscapeOrientation() const { return m_Landscape; }

 protected:
  void OnResponsiveLayout() override;

 private:
  const OrientationSettings& CurrentSettings() const;
  bool m_UseTabletTransforms = false;
  bool m_useIphoneXTransforms = false;
  OrientationSettings m_Portrait;
  OrientationSettings m_Landscape;
  OrientationSettings m_PortraitTablet;
  OrientationSettings m_LandscapeTablet;
  OrientationSettings m_LandscapeIphoneX;
};

// The same for objects without a rectangle.
class UIResponsiveTransform : public UIResponsiveElement {
 public:
  struct OrientationSettings {
    bool initialStateSet = false;  // false: there are no values for that orientation
    engine::Vector3 position{0};
    engine::Vector3 rotation{0};
    engine::Vector3 scale{1};
    void Declare(engine::Declaration& d);
    void CopyTo(engine::Transform& transform, bool includePosition, bool includeRotation, bool includeScale) const;
    void CopyFrom(const engine::Transform& transform);
  };
  void Declare(engine::Declaration& d) override;

 protected:
  void OnResponsiveLayout() override;

 private:
  // Which properties it changes.
  bool m_Position = true;
  bool m_Rotation = true;
  bool m_Scale = true;
  OrientationSettings m_Portrait;
  OrientationSettings m_Landscape;
};

class UIResponsiveSizeConstraint : public UIResponsiveElement {  // keeps the size between limits
 public:
  struct OrientationSettings {
    bool enabled = true;
    // Limits in units. The maximum takes precedence.
    std::optional<float> minWidth;
    std::optional<float> minHeight;
    std::optional<float> maxWidth;
    std::optional<float> maxHeight;
    engine::Vector2 minOffset{0};  // of the lower left corner, from the anchors
    engine::Vector2 maxOffset{0};  // of the upper right corner
    void Declare(engine::Declaration& d);
  };
  void Declare(engine::Declaration& d) override;

 protected:
  void OnResponsiveLayout() override;

 private:
  void SetOffsets(const OrientationSettings& settings);
  OrientationSettings m_Portrait;
  OrientationSettings m_Landscape;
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
  OrientationSettings m_PortraitSettings;
  OrientationSettings m_LandscapeSettings{1, {1920, 1080}};
};
