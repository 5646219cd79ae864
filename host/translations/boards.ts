<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_Board_CannotRead"><translation>The file is damaged, or holds more than a board can show.</translation></message>
    <message id="ID_Board_ChoosePictures"><translation>Choose pictures</translation></message>
    <message id="ID_Board_Pictures"><translation>Pictures</translation></message>
    <message id="ID_Board_TextTooLong"><translation>This text is too long: the board has no room for more.</translation></message>
    <message id="ID_Board_DeleteForAll"><translation>Not all of this is yours. Delete it for everybody?</translation></message>
    <message id="ID_Board_MarksStay"><translation>This stays: a teacher has written it, or it was saved.</translation></message>
    <message id="ID_Board_RubOverText"><translation>To take away a text, rub over all of it.</translation></message>
    <message id="ID_Board_NoPicture"><translation>This file is no picture that the board can show.</translation></message>
</context>
</TS>
