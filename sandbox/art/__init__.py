"""The sandbox's pictures, drawn by sandbox/make_pictures.

`drawing`, `shapes`, `atlas` and `sheets` are the tools; `clay`, `people` and `beasts` model the figures.
Every other module draws for one field of the game, and has one or
both of these functions:

    pictures()   answers {id: canvas} for the interface's atlases; the first 5 of an id's 10 digits name the atlas
    files()      writes everything else
"""
