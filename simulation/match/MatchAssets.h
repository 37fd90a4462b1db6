#pragma once

// How the assets of a match are written and read: see AssetForms.h. To be called before the first match.
void nameAssetForms();
