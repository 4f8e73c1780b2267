// The sign-in for those who come to fetch what they have bought. An entry that is no e-mail address doesn't stay.
#pragma once

#include <typeshelf/forms/RUiLoginComponent.h>

class TzSignInContent : public RUiLoginComponent
{
public:
    TzSignInContent();
};
