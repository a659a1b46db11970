#pragma once
#include <optional>
#include "toolkit/widgets/UIResponsiveElement.h"

// Sets the object's position, rotation and scale when the screen is rotated. Values that aren't given stay unchanged.
class UIResponsiveRectTransform : public UIResponsiveElement {
 public:
  struct OrientationSettings {
    std::optional<engine::Placement> rectTransform;
    std::optional<engine::Vector3> rotation;  // degrees
    std::optional<engine::Vector3> scale;
    bool enabled = true;  // false: this orientation changes nothing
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
  OrientationSettings m_Portrait;
  OrientationSettings m_Landscape;

  bool m_UseTabletTransforms = false;  // tablets have settings of their own
  OrientationSettings m_PortraitTablet;
  OrientationSettings m_LandscapeTablet;

  bool m_useIphoneXTransforms = false;  // all phones with a very long screen have settings of their own
  OrientationSettings m_LandscapeIphoneX;
};

// Changes position, rotation and scale of objects without a rectangle. Each of these properties is either changed in both
// orientations or not at all. No template uses this class yet.
class UIResponsiveTransform : public UIResponsiveElement {
 public:
  struct OrientationSettings {
    bool initialStateSet = false;  // false: this orientation changes nothing
    engine::Vector3 position{0};
    engine::Vector3 rotation{0};  // degrees
    engine::Vector3 scale{1};
    void Declare(engine::Declaration& d);
    void CopyTo(engine::Transform& transform, bool includePosition, bool includeRotation, bool includeScale) const;
  };
  void Declare(engine::Declaration& d) override;

 protected:
  void OnResponsiveLayout() override;

 private:
  // The properties that this component changes
  bool m_Position = true;
  bool m_Rotation = true;
  bool m_Scale = true;
  OrientationSettings m_Portrait;
  OrientationSettings m_Landscape;
};

// Keeps the object's size between limits, which differ by orientation. No template uses this class yet.
class UIResponsiveSizeConstraint : public UIResponsiveElement {
 public:
  struct OrientationSettings {
    bool enabled = true;  // false: this orientation sets no limits
    // Limits in units. The maximum takes precedence.
    std::optional<float> minWidth;
    std::optional<float> minHeight;
    std::optional<float> maxWidth;
    std::optional<float> maxHeight;
    // The size before the limits are applied: distances of the lower left and upper right corners from their anchors.
    engine::Vector2 minOffset{0};
    engine::Vector2 maxOffset{0};
    void Declare(engine::Declaration& d);
  };
  void Declare(engine::Declaration& d) override;

 protected:
  void OnResponsiveLayout() override;

 private:
  OrientationSettings m_Portrait;
  OrientationSettings m_Landscape;
};
