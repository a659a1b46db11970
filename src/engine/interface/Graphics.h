#pragma once
// What a canvas usually shows, as components: pictures and texts, and the groups and masks around them.
#include "engine/interface/CanvasGroup.h"
#include "engine/interface/Graphic.h"
#include "engine/interface/Images.h"
#include "engine/interface/Mask.h"
#include "engine/interface/TextLabel.h"
