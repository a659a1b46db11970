#pragma once
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Pointer.h"
#include "game/race/modes/GaragePopupSettings.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

class CarSelectViewManager;
class GarageCarViewCarInfo;
class GarageCarViewCustomize;
class GarageLevelUpAnimation;
class KovraButton;
class UserCarData;

// The cars of a list one at a time, alive in their hall, under what is to be read about them, or under the workshop. The popup around
// it starts it up and shuts it down.
//   GarageCarView.cpp         which car, and which of the two modes
//   GarageCarViewScene.cpp    the hall, its picture, and the fingers on it
class GarageCarView : public DataBinderBehaviour<engine::Shared<GarageCarViewData>>,
                      public engine::PointerDown,
                      public engine::PointerUp,
                      public engine::PointerDrag {
 public:
  using ViewMode = GarageCarViewData::ViewMode;
  engine::Routine Initialize();  // once: until the first car is there
  engine::Routine Shutdown();    // saves what was changed
  void GotoViewMode(ViewMode mode);
  ViewMode CurrentMode() const { return mViewMode; }
  engine::Event<> ModeChanged;

  engine::Ref<CarSelectViewManager> CarView() const { return mCarSelectView; }  // none until it has started up
  engine::Ref<GarageCarViewCarInfo> CarInfoView() const { return m_CarInfoView; }
  engine::Ref<GarageCarViewCustomize> CustomizeView() const { return m_CustomizeView; }
  Row<DCar> SelectedCarData() const { return mActiveCarData; }
  engine::Shared<UserCarData> SelectedUserCarData() const { return mActiveUserCarData; }  // none: it isn't the player's
  bool IsLoadingComplete() const { return mLoadingComplete; }
  engine::Vector2 CarScreenPosition(float up) const;  // in the world of the interface; metres over the car's middle

  void PlayLevelUpAnimation(bool canSkip);
  void SetNotifyUpdate();            // the car looks different now
  void ShowDriveable();              // the sign over cars that can't be driven
  void MoveRT(bool glides = false);  // the car into the middle of the room that this mode leaves it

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
  bool ValidateViewMode(ViewMode mode) const { return mode == ViewMode::CarInfo || Data()->AllowCustomize; }
  engine::Shared<UserCarData> RecordOf(Row<DCar> car) const;  // none: it isn't the player's, nor lent by an event
  void SetActiveCar(Row<DCar> car);
  void BindAndSetupComponents();
  engine::Routine TransitionToView(ViewMode mode);
  engine::Routine GotoViewModeImmediately(ViewMode mode);
  engine::Routine GotoCustomizeView();
  void GotoCarInfoView();
  engine::Routine FadeOverlay(float alpha, float duration);  // s

  engine::Routine LoadAndSetupResources();
  void PopulateCarSelectView();
  void UpdateCarSelectViewSettings();
  void ReloadRT();
  void AtDrawn() { m_GarageViewTexture->MarkDrawn(); }
  void OnCarChanged(int index);
  void OnCarLoadStarted();
  void OnCarLoadCompleted();
  void ShowPanels(bool to);
  void ChangeCar(int steps);
  void OnArrowLeftClick() { ChangeCar(-1); }
  void OnArrowRightClick() { ChangeCar(1); }
  void OnLevelUpAnimationCompleted();
  void OnLevelUpSkipClicked();

  engine::Ref<engine::CanvasGroup> m_LoadingGraphic;
  engine::Ref<engine::Graphic> m_FaderOverlay;
  engine::Ref<engine::RawImage> m_GarageViewTexture;
  engine::Ref<engine::RectTransform> m_CarInfoRoom;  // where the car is to stand
  engine::Ref<KovraButton> m_ScrollArrowLeft, m_ScrollArrowRight, m_LevelUpSkipButton;
  engine::Ref<GarageCarViewCarInfo> m_CarInfoView;
  engine::Ref<GarageCarViewCustomize> m_CustomizeView;
  engine::Ref<GarageLevelUpAnimation> m_LevelUpAnimation;
  engine::Vector3 m_CarScrollerSpacing{-6.8f, 0, 0}, m_CarScrollerRotation{0, 24, 0};  // m, degrees
  engine::Vector3 m_CameraPosition{-.15f, 1.2f, 8.5f}, m_CameraRotation{0, 179, 0};

  static engine::Static<Row<DCar>> _lastCarViewed;
  std::vector<Row<DCar>> mCarList;
  Row<DCar> mActiveCarData;
  engine::Shared<UserCarData> mActiveUserCarData;
  ViewMode mViewMode = ViewMode::CarInfo;
  engine::Ref<CarSelectViewManager> mCarSelectView;
  engine::Owned<engine::RenderTexture> mGarageViewRenderTexture;
  bool mInitialized = false, mLoadingComplete = false, mTransitioningToView = false;
  std::set<int> fingers;       // that went down on the car, not on a panel
  bool arePanelsAway = false;  // while it is turned
};
