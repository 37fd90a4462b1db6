#pragma once

// Registers how a match's classes of assets are written and read (see AssetForms.h). Call it before the first match.
void nameAssetForms();
