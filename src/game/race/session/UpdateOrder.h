#pragma once

// Sets the order in which components update in each frame and physics step. Call this before creating the first component.
void SetUpdateOrder();
