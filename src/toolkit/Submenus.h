#pragma once

/// Lets the first click on an item open its submenu, in every menu. Called once, when GTK is there.
void OpenSubmenusAtFirstClick();
