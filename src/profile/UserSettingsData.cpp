#include "profile/UserSettingsData.h"

engine::Static<engine::Event<>> UserSettingsData::OnControlsChanged;
