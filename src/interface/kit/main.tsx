/*
 * Starts the kit page in the element with the id root, which the HTML must contain.
 */
import { createRoot } from 'react-dom/client';
import '../ui/styles/index.css';
import { KitPage } from './KitPage';

createRoot(document.getElementById('root')!).render(<KitPage />);
