#pragma once

// Who goes first in each frame and each physics step. Call it before the first component is made.
void SetUpdateOrder();
