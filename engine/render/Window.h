#pragma once

#include <string>

#include "engine/render/Picture.h"

/// The program's one window with its input. It stays when a world ends, so that the next one finds it open.
namespace engine::window {

/// With a device for drawing. False, with a line in the log, when there can be none.
bool Open(const Picture::Settings& settings);
/// Hands what happened to the input module, and tells the application the window's size.
void Pump(World& world);
/// Takes over what the game asked of screen and pointer since the last call.
void ApplyWishes();
void Present(const Texture& picture);
/// The system's; without a window the program's own.
std::string Clipboard();
void SetClipboard(const std::string& text);
/// Nobody sees it now.
bool IsMinimized();

}  // namespace engine::window
