// Bytes as text for JSON.

const ChunkSize = 0x8000; // what a call takes as arguments

export function toText(bytes) {
    let characters = '';
    for (let i = 0; i < bytes.length; i += ChunkSize)
        characters += String.fromCharCode.apply(null, bytes.subarray(i, i + ChunkSize));
    return btoa(characters);
}

export function fromText(text) {
    const characters = atob(text);
    const bytes = new Uint8Array(characters.length);
    for (let i = 0; i < characters.length; ++i)
        bytes[i] = characters.charCodeAt(i);
    return bytes;
}
