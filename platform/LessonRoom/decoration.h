#pragma once

// The look of the classroom shell. This client has the ordinary one only.
class Decoration final
{
public:
    static bool isElectronicMode() { return false; }
};
