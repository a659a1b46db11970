#pragma once
#include <set>
#include <vector>
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Pointer.h"
#include "game/race/modes/GaragePopupSettings.h"
#include "toolkit/framework/Transition.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

class CarSelectViewManager;
class GarageCarViewCarInfo;
class GarageCarViewCustomize;
class GarageLevelUpAnimation;
class KovraButton;
class UserCarData;

// The content of GarageCarPopup. Shows the cars of a list one at a time, live in the showroom or in the workshop; both scenes are
// drawn into a render texture (RT). In front of the car are the information about it, or the workshop's controls.
//   GarageCarView.cpp         which car, and which of the two modes
//   GarageCarViewScene.cpp    the showroom, the render texture, and touch input
class GarageCarView : public DataBinderBehaviour<engine::Shared<GarageCarViewData>>,
                      public engine::PointerDown,
                      public engine::PointerUp,
                      public engine::PointerDrag {
 public:
  // ---- called by the popup
  engine::Routine Initialize();  // loads the showroom, and ends once the first car is visible; to be called once, after Bind
  bool IsLoadingComplete() const { return mLoadingComplete; }
  engine::Routine Shutdown();  // saves changes of the car's look

  // ---- modes
  using ViewMode = GarageCarViewData::ViewMode;
  void GotoViewMode(ViewMode mode);
  ViewMode CurrentMode() const { return mViewMode; }  // the new mode, even while the old one fades out
  engine::Event<> ModeChanged;

  // ---- the selected car
  Row<DCar> SelectedCarData() const { return mActiveCarData; }
  engine::Shared<UserCarData> SelectedUserCarData() const { return mActiveUserCarData; }  // null if the player doesn't have the car
  // Returns the position of the car on the screen, in pixels. heightOffset: m above the car's centre.
  engine::Vector2 CarScreenPosition(float heightOffset) const;
  void PlayLevelUpAnimation(bool canSkip);  // canSkip: shows a button that skips the animation
  void SetNotifyUpdate();                   // draws the showroom again; has to be called when the car looks different
  void UpdateNotDrivableSign();             // updates the sign over cars that can't be driven
  // Changes what the render texture shows: the car moves to the centre of the area that the mode's panels leave free.
  void MoveRT(Transition transition = Transition::Instant);

  // ---- parts
  engine::Ref<CarSelectViewManager> CarView() const { return mCarSelectView; }  // the showroom; null until it is loaded
  engine::Ref<GarageCarViewCarInfo> CarInfoView() const { return m_CarInfoView; }
  engine::Ref<GarageCarViewCustomize> CustomizeView() const { return m_CustomizeView; }

  void AtPointerDown(engine::PointerEvent& event) override;
  void AtPointerUp(engine::PointerEvent& event) override;
  void AtBeginDrag(engine::PointerEvent& event) override;
  void AtDrag(engine::PointerEvent& event) override;
  void AtCreation() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnDestroyed() override;
  void OnBinding(engine::Shared<GarageCarViewData> data) override;
  void OnUnbinding(engine::Shared<GarageCarViewData> data) override;

 private:
  // ---- the selected car
  Row<DCar> FirstCar(const GarageCarViewData& data) const;
  engine::Shared<UserCarData> FindUserCar(Row<DCar> car) const;  // null if the player neither owns the car nor has it on loan
  void SetActiveCar(Row<DCar> car);
  void BindAndSetupComponents();
  void OnLevelUpAnimationCompleted();
  void OnLevelUpSkipClicked();

  // ---- modes
  bool ValidateViewMode(ViewMode mode) const { return mode == ViewMode::CarInfo || Data()->AllowCustomize; }  // true if allowed
  // Changes the mode while the screen is black, as soon as the previous transition has ended.
  engine::Routine TransitionToView(ViewMode mode, engine::Ref<engine::RunningRoutine> previousTransition);
  engine::Routine GotoViewModeImmediately(ViewMode mode);  // changes the mode without a fade
  engine::Routine GotoCustomizeView();
  void GotoCarInfoView();

  // ---- fades. Durations and delays in s
  engine::Routine FadeOverlay(float alpha, float duration);  // alpha: opacity of the black pane in front of everything
  void FadeInLoadingGraphic(float delay);

  // ---- the showroom
  engine::Routine LoadAndSetupResources();
  void PopulateCarSelectView();
  void UpdateCarSelectViewSettings();
  void ChangeCar(int steps);
  void OnArrowLeftClick() { ChangeCar(-1); }
  void OnArrowRightClick() { ChangeCar(1); }
  void OnCarChanged(int index);
  void OnCarLoadStarted();
  void OnCarLoadCompleted();
  void OnCarBuilt(engine::Ref<KovraEngine::Vehicles::Vehicle> car);

  // ---- the render texture
  engine::Vector2 TextureSize() const;  // pixels, in whole numbers
  void ReloadRT();                      // creates the render texture in the view's present size
  void OnDrawn() { m_GarageViewTexture->MarkForRedraw(); }

  // ---- touch input
  void ShowPanels(bool visible);  // the panels are hidden while the player turns the car

  // ---- set by the template
  engine::Ref<engine::CanvasGroup> m_LoadingGraphic;
  engine::Ref<engine::Graphic> m_FaderOverlay;
  engine::Ref<engine::RawImage> m_GarageViewTexture;
  engine::Ref<engine::RectTransform> m_CarInfoRoom;  // the area for the car, beside or above the information
  engine::Ref<KovraButton> m_ScrollArrowLeft;
  engine::Ref<KovraButton> m_ScrollArrowRight;
  engine::Ref<KovraButton> m_LevelUpSkipButton;
  engine::Ref<GarageCarViewCarInfo> m_CarInfoView;
  engine::Ref<GarageCarViewCustomize> m_CustomizeView;
  engine::Ref<GarageLevelUpAnimation> m_LevelUpAnimation;
  engine::Vector3 m_CarScrollerSpacing{-6.8f, 0, 0};    // m from one car to the next
  engine::Vector3 m_CarScrollerRotation{0, 24, 0};      // degrees
  engine::Vector3 m_CameraPosition{-.15f, 1.2f, 8.5f};  // m
  engine::Vector3 m_CameraRotation{0, 179, 0};          // degrees

  // ---- state
  static engine::Static<Row<DCar>> _lastCarViewed;  // in any view
  std::vector<Row<DCar>> mCarList;
  Row<DCar> mActiveCarData;
  engine::Shared<UserCarData> mActiveUserCarData;
  ViewMode mViewMode = ViewMode::CarInfo;
  engine::Ref<engine::RunningRoutine> lastTransition;
  engine::Ref<CarSelectViewManager> mCarSelectView;
  engine::Owned<engine::RenderTexture> mGarageViewRenderTexture;
  bool mLoadingComplete = false;  // the showroom and the first car are loaded
  std::set<int> fingers;          // ids of touches that began on the car, not on a panel
  bool arePanelsHidden = false;
};
