// npm runs this before those commands that start another program directly, so that they work in a fresh clone too.
import { prepararPacotes } from './preparar.mjs';

prepararPacotes();
