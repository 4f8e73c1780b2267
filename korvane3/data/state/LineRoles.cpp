/*
 * Ties each role to one product type; as constexpr values they are ready before any line registers
 * itself during static initialization.
 */
#include <korvane3/data/state/LineRoles.h>
#include <kit/ProductNumbers.h>

constexpr ProductTypes LineRoles::soundEffects = kNoisewell;
constexpr ProductTypes LineRoles::textures     = kGrainbench;
constexpr ProductTypes LineRoles::fonts        = kTzFonts;
constexpr ProductTypes LineRoles::templates    = kQuickdeck;
constexpr ProductTypes LineRoles::greeting     = kSwoopets;
constexpr ProductTypes LineRoles::firstHome    = kCutbenchPro;
constexpr ProductTypes LineRoles::secondHome   = kMoodbench;
