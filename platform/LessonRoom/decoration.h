#pragma once

// The look of the classroom shell.
class Decoration final
{
public:
    static bool isElectronicMode();
    static void setElectronicMode(bool electronic);
};
